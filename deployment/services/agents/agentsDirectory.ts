/*
 * Builds the request handler of the agents' service, which looks a step up by name and answers
 * with its result or refusal. Steps for an account first turn the credential into a user ID;
 * updating and deleting then find the agent in that user's own list and wait in a queue. The queue
 * and the three counters are made once per directory, so the requests it handles share them.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { oneAfterAnother } from "../../../src/app/waiting/oneAfterAnother.ts";
import type { HomeserverAccess } from "../../homeserver/callHomeserver.ts";
import { MatrixError } from "../../homeserver/matrixError.ts";
import { userOfRequest } from "../accounts.ts";
import { answerStep, type ServiceStep, text } from "../answerStep.ts";
import { attemptLimit } from "../attemptLimit.ts";
import { Refusal } from "../refusal.ts";
import type { SigninRequests } from "../signin/signinRequests.ts";
import { changeProfile, createAgent, deleteAgent, freeUsername, hasBackup } from "./agentAccount.ts";
import { AgentSignins } from "./AgentSignins.ts";
import { refuseAgent } from "./personOfRequest.ts";
import { readName, readProfile } from "./readProfile.ts";
import { type Agent, agentsOf, findAgent, ownerOf } from "./register.ts";

export const AGENTS_PREFIX = "/_synapse/client/wyndlark/agents/v1/";

const CREATIONS_PER_OWNER_AND_MINUTE = 60;
/**
 * That is twenty a second for one caller, against one a second for bad tokens.
 */
const WAITS_PER_CALLER_AND_MINUTE = 1200;
const BAD_TOKENS_PER_CALLER_AND_MINUTE = 60;

/** Makes accounts for people's agents, knows whose they are, and signs them in. */
export function agentsDirectory(homeserver: HomeserverAccess, requests: SigninRequests) {
  // Queued by the agent's user ID. The sign-ins get this same queue, since one of their own would
  // know nothing of the updates and deletions waiting here.
  const inTurn = oneAfterAnother();
  const signins = new AgentSignins(homeserver, requests, inTurn);
  const countCreation = attemptLimit(CREATIONS_PER_OWNER_AND_MINUTE);
  const countWait = attemptLimit(WAITS_PER_CALLER_AND_MINUTE);
  const countBadToken = attemptLimit(BAD_TOKENS_PER_CALLER_AND_MINUTE);

  function signedIn(step: (fields: Record<string, unknown>, sender: string) => Promise<object>): ServiceStep {
    return async (fields, authorization, caller) => {
      const sender = await userOfRequest(homeserver, authorization).catch((error: unknown) => {
        // Only a refused token counts against the caller. An outage goes on to stepsOf, which
        // answers it with a 502.
        if (!(error instanceof MatrixError && error.status === 401)) throw error;
        countBadToken(caller);
        // It has to be a Refusal: stepsOf would turn a bare MatrixError into a 502, and the client
        // wouldn't learn that its token is no longer good.
        throw new Refusal(401, String(error.reply.errcode), "Sign in to do that.", error.reply);
      });
      return await step(fields, sender);
    };
  }

  /** Somebody else's agent is answered like one that doesn't exist. */
  function withOwnAgent(work: (agent: Agent, fields: Record<string, unknown>) => Promise<void>): ServiceStep {
    return signedIn(async (fields, sender) => {
      const ownAgent = async () => {
        // The search covers the sender's own list only, so a foreign ID, a missing one and one
        // that isn't text all end in the same 404.
        const agent = (await agentsOf(homeserver, sender)).find(({ userId }) => userId === fields.user_id);
        if (!agent) throw new Refusal(404, "M_NOT_FOUND", "You have no such agent.");
        return agent;
      };
      // Asked twice: a stranger gets no place in the queue, and the agent can be gone when its turn comes.
      await inTurn((await ownAgent()).userId, async () => work(await ownAgent(), fields));
      return {};
    });
  }

  // A computer noted as a single blank is signed in but nameless: signed_in is true and computer
  // undefined. The homeserver is asked about a backup only for an agent that is signed in.
  async function describe({ userId, createdTs, about, computer }: Agent) {
    return {
      user_id: userId,
      created_ts: createdTs,
      signed_in: computer !== undefined,
      about,
      computer: computer?.trim() || undefined,
      backup: (computer !== undefined && (await hasBackup(homeserver, userId))) || undefined,
    };
  }

  const reading = stepsOf({
    mine: signedIn(async (_, sender) => ({
      agents: await Promise.all((await agentsOf(homeserver, sender)).map(describe)),
    })),
    info: signedIn(async ({ user_id }) => {
      // Anything but text becomes "", which is no agent's ID, so the answer is agent false without
      // an owner.
      const userId = text(user_id);
      const agent = await findAgent(homeserver, userId);
      if (agent) return { agent: true, owner: agent.owner, about: agent.about };
      // Of a deleted agent: the owner has the last word about what it has begun.
      return { agent: false, owner: await ownerOf(homeserver, userId) };
    }),
    username: signedIn(async ({ name }, sender) => ({
      username: await freeUsername(homeserver, sender, readName(name)),
    })),
  });

  const changing = stepsOf({
    create: signedIn(async (fields, sender) => {
      // Without this an agent could use its own token to become the owner of further agents.
      await refuseAgent(homeserver, sender);
      // The name is read again because readProfile lets it be absent, while readName refuses
      // undefined. Invalid fields throw before the creation is counted.
      const profile = { ...readProfile(fields), name: readName(fields.name) };
      countCreation(sender);
      const { userId, roomId } = await createAgent(homeserver, sender, profile);
      return { user_id: userId, room_id: roomId };
    }),
    update: withOwnAgent((agent, fields) => changeProfile(homeserver, agent, readProfile(fields))),
    delete: withOwnAgent((agent) => deleteAgent(homeserver, agent)),
    "signin/request": ({ user, device_name }, _, caller) => signins.ask(text(user), text(device_name), caller),
    "signin/answer": signedIn(async ({ request_id, allow, number }, sender) => {
      // Only a literal true allows the request; the text "true" or a missing field is passed on as
      // false.
      await signins.answer(sender, request_id, allow === true, number);
      return {};
    }),
    "signin/wait": async ({ request_id, secret }, _, caller) => {
      // No token is asked for here: the request's ID and secret stand in for it, so the count goes
      // by caller.
      countWait(caller);
      return requests.outcome(request_id, secret);
    },
  });

  // An unknown name is in neither map and gets a 404 from answerStep, whatever its method.
  return (request: IncomingMessage, response: ServerResponse, name: string): Promise<void> =>
    answerStep(request, response, reading.get(name) ?? changing.get(name), reading.has(name) ? "GET" : "POST");
}

/** The app shows a refusal word for word and takes a 404 for "no directory": none of the homeserver's may reach it. */
function stepsOf(steps: Record<string, ServiceStep>): Map<string, ServiceStep> {
  return new Map(
    Object.entries(steps).map(([name, step]): [string, ServiceStep] => [
      name,
      (...call) =>
        step(...call).catch((error: unknown) => {
          // Errors other than a MatrixError pass unchanged, and answerWith throws them on instead
          // of answering.
          if (error instanceof Refusal || !(error instanceof MatrixError)) throw error;
          console.error(`The agents directory failed at "${name}": ${error.status} ${error.message}`);
          throw new Refusal(502, "M_UNKNOWN", "The homeserver didn't do its part. Try again.");
        }),
    ]),
  );
}
