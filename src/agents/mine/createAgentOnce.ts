import { HTTPError, type MatrixClient } from "matrix-js-sdk";
import { createAgent, fetchMyAgents, updateAgent } from "../directory/agentsApi.ts";
import { useMyAgentsStore } from "./myAgentsStore.ts";

/** What was asked for in a try that had no answer → the agents that the user had before it. */
const unanswered = new Map<string, ReadonlySet<string>>();

/**
 * Makes an agent. The line can break after the directory has made it and before it says so: the next try for the same
 * agent takes that one up. Its chat has no name then.
 */
export async function createAgentOnce(
  client: MatrixClient,
  name: string,
  about: string,
  avatarUrl?: string,
): Promise<{ userId: string; roomId?: string }> {
  const wanted = JSON.stringify([client.getUserId(), name, about]);
  const earlier = unanswered.get(wanted);
  if (earlier) {
    // This fails where the list can't be had. The store would keep its old one, and the agent be made a second time.
    await fetchMyAgents(client);
    await useMyAgentsStore.getState().load();
  }
  unanswered.delete(wanted);
  const { agents } = useMyAgentsStore.getState();
  const made = agents.find(
    (agent) => earlier?.has(agent.userId) === false && agent.name === name && agent.about === about,
  );
  try {
    if (made && avatarUrl) await updateAgent(client, made.userId, { avatarUrl });
    return made ? { userId: made.userId } : await createAgent(client, name, about || undefined, avatarUrl);
  } catch (error) {
    const isRefused = error instanceof HTTPError && (error.httpStatus ?? 500) < 500;
    if (!isRefused) unanswered.set(wanted, earlier ?? new Set(agents.map(({ userId }) => userId)));
    throw error;
  }
}
