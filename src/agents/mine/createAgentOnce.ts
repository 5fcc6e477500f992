import { HTTPError, type MatrixClient } from "matrix-js-sdk";
import { createAgent, deleteAgent, updateAgent } from "../../app/client/agentsApi.ts";
import { type MyAgent, useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";

/** Within this time a request has been repeated. */
const TWIN_MS = 60_000;

interface CreatedAgent {
  userId: string;
  /** Its chat; unknown where the directory's answer got lost. */
  roomId?: string;
}

/** What was asked for in a try that had no answer → the agents that the user had before it. */
const unanswered = new Map<string, ReadonlySet<string>>();

/**
 * Makes an agent. The line can break after the directory has made it and before it says so: the next try for the same
 * agent takes that one up.
 */
export async function createAgentOnce(
  client: MatrixClient,
  name: string,
  about: string,
  avatarUrl?: string,
): Promise<CreatedAgent> {
  const wanted = JSON.stringify([client.getUserId(), name, about]);
  const earlier = unanswered.get(wanted);
  // By an old list the agent would be made a second time.
  if (earlier && !(await useMyAgentsStore.getState().load())) throw new Error("The agents made so far can't be told");
  unanswered.delete(wanted);
  const { agents } = useMyAgentsStore.getState();
  const before = earlier ?? new Set(agents.map(({ userId }) => userId));
  const isIt = (agent: MyAgent) => !before.has(agent.userId) && agent.name === name && agent.about === about;
  const made = earlier && agents.find(isIt);
  try {
    if (made && avatarUrl) await updateAgent(client, made.userId, { avatarUrl });
    if (made) return { userId: made.userId };
    return await withoutTwin(client, await createAgent(client, name, about || undefined, avatarUrl), isIt);
  } catch (error) {
    const isRefused = error instanceof HTTPError && (error.httpStatus ?? 500) < 500;
    if (!isRefused) unanswered.set(wanted, before);
    throw error;
  }
}

/**
 * Where the line breaks before the answer, Chromium repeats the request by itself, and the directory makes two agents. The
 * older one stays. Never fails.
 */
async function withoutTwin(
  client: MatrixClient,
  created: CreatedAgent,
  isIt: (agent: MyAgent) => boolean,
): Promise<CreatedAgent> {
  if (!(await useMyAgentsStore.getState().load())) return created;
  const { agents, remove } = useMyAgentsStore.getState();
  const own = agents.find(({ userId }) => userId === created.userId);
  const isTwin = (agent: MyAgent) => own && isIt(agent) && !agent.signedIn && own.createdTs - agent.createdTs < TWIN_MS;
  const kept = agents.find(isTwin)?.userId ?? created.userId;
  if (kept === created.userId) return created;
  try {
    await deleteAgent(client, created.userId);
    remove(created.userId);
    // The app may have accepted the agent's invitation by itself.
    if (created.roomId) await client.leave(created.roomId);
  } catch (error) {
    // It stays in the list, where the user can delete it.
    console.warn("[Agents] Couldn't take back a second agent:", error);
  }
  return { userId: kept };
}
