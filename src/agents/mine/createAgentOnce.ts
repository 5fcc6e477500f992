import { HTTPError, type MatrixClient } from "matrix-js-sdk";
import { createAgent, updateAgent } from "../../app/client/agentsApi.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";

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
  // By an old list the agent would be made a second time.
  if (earlier && !(await useMyAgentsStore.getState().load())) throw new Error("The agents made so far can't be told");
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
