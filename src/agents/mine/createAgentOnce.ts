import { HTTPError, type MatrixClient } from "matrix-js-sdk";
import { createAgent, deleteAgent, updateAgent } from "../../app/client/agentsApi.ts";
import { type MyAgent, useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { lastTry } from "../../model/unsent/lastTry.ts";

/** Within this time a request has been repeated. */
const TWIN_MS = 60_000;

interface CreatedAgent {
  userId: string;
  /** Its chat; unknown where the directory's answer got lost. */
  roomId?: string;
}

/**
 * Makes an agent, and does with it what `finish` says. The line can break after the directory has made it and before it
 * says so, and the page can end before all is done: the next try for the same agent takes that one up.
 */
export async function createAgentOnce(
  client: MatrixClient,
  name: string,
  about: string,
  avatarUrl?: string,
  finish?: (agent: CreatedAgent) => Promise<void>,
): Promise<CreatedAgent> {
  const thisTry = lastTry(client.getSafeUserId(), "agent", JSON.stringify([name, about]));
  const earlier = thisTry.knownBefore();
  // By an old list the agent would be made a second time.
  if (earlier && !(await useMyAgentsStore.getState().load())) throw new Error("The agents made so far can't be told");
  const { agents } = useMyAgentsStore.getState();
  const before = earlier ?? new Set(agents.map(({ userId }) => userId));
  const isIt = (agent: MyAgent) => !before.has(agent.userId) && agent.name === name && agent.about === about;
  const made = earlier && agents.find(isIt);
  thisTry.begin(before);
  try {
    if (made && avatarUrl) await updateAgent(client, made.userId, { avatarUrl });
    const agent = made
      ? { userId: made.userId }
      : await withoutTwin(client, await createAgent(client, name, about || undefined, avatarUrl), isIt);
    await finish?.(agent);
    thisTry.end();
    return agent;
  } catch (error) {
    const isRefused = error instanceof HTTPError && (error.httpStatus ?? 500) < 500;
    if (isRefused) thisTry.end();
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
