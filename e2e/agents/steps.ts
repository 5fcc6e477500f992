import { type Front, startFront } from "../../deployment/front/startFront.ts";
import type { HomeserverAccess } from "../../deployment/homeserver/callHomeserver.ts";
import type { ServiceSettings } from "../../deployment/services/deploymentServices.ts";
import { type Account, callApi } from "../harness/accounts.ts";
import { test as base } from "../harness/agents.ts";
import { type AgentSignin, askToSignIn } from "../harness/agentSignin.ts";
import { askDirectory, callDirectory } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";

export const test = base.extend<{
  /** A further front, which knows nothing of the first. */
  anotherFront(settings?: ServiceSettings & { homeserver?: HomeserverAccess }): Promise<Front>;
}>({
  anotherFront: async ({ homeserver, site }, provide) => {
    const fronts: Front[] = [];
    await provide(async (settings) => {
      const front = await startFront({ homeserver, site, ...settings });
      fronts.push(front);
      return front;
    });
    for (const front of fronts) await front.stop();
  },
});

export const refusal = (status: number, errcode: string) => ({ status, reply: { errcode, error: expect.any(String) } });

export async function mine(origin: string, owner: Account): Promise<Record<string, unknown>[]> {
  return (await callDirectory(origin, "mine", {}, owner)).agents;
}

export function allow(origin: string, sender: Account, { requestId, number }: Omit<AgentSignin, "session">) {
  return askDirectory(origin, "signin/answer", { request_id: requestId, allow: true, number }, sender);
}

/** Whoever asks gets a ticket before the question is out. What the directory does for an agent, it does in turn. */
export async function afterQuestion(origin: string, owner: Account, agentId: string): Promise<void> {
  await callDirectory(origin, "update", { user_id: agentId }, owner);
}

/** An allowed sign-in whose log-in token is still to be used. */
export async function allowed(origin: string, owner: Account, agentId: string, computer: string) {
  const signin = await askToSignIn(origin, agentId, computer);
  expect(await allow(origin, owner, signin)).toEqual({ status: 200, reply: {} });
  return signin;
}

export function read<Reply = Record<string, unknown>>(origin: string, reader: Account, path: string): Promise<Reply> {
  return callApi<Reply>(origin, path, { method: "GET", token: reader.accessToken });
}

export async function isAlive(origin: string, { accessToken }: Account): Promise<boolean> {
  const headers = { Authorization: `Bearer ${accessToken}` };
  return (await fetch(`${origin}/_matrix/client/v3/account/whoami`, { headers })).ok;
}

/** The rooms to which somebody is invited now. */
export async function invitations(origin: string, account: Account): Promise<string[]> {
  // The homeserver repeats its answer to a sync that it has seen.
  const filter = JSON.stringify({ presence: { types: [crypto.randomUUID()] } });
  const { rooms } = await read<{ rooms?: { invite?: object } }>(origin, account, `/sync?filter=${filter}`);
  return Object.keys(rooms?.invite ?? {});
}
