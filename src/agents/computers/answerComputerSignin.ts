import type { MatrixClient } from "matrix-js-sdk";
import { answerAgentSignIn, fetchMyAgents } from "../../app/client/agentsApi.ts";
import type { ComputerSigninRequest } from "./computerSigninRequests.ts";

export type ComputerSigninAnswer = Parameters<typeof answerAgentSignIn>[2];

/**
 * Answers an agent's computer. The reply can get lost after the computer was let in, and the browser may have sent the
 * answer a second time: so a failed "allow" counts when the agent runs elsewhere than right before it.
 */
export async function answerComputerSignin(
  client: MatrixClient,
  { id, agentId }: ComputerSigninRequest,
  answer: ComputerSigninAnswer,
): Promise<void> {
  if (!answer.allow) return await answerAgentSignIn(client, id, answer);
  const before = await fetchComputerOf(client, agentId);
  try {
    await answerAgentSignIn(client, id, answer);
  } catch (failure) {
    const now = await fetchComputerOf(client, agentId).catch(() => before);
    if (now === before) throw failure;
  }
}

/** Nothing while the agent runs nowhere. */
async function fetchComputerOf(client: MatrixClient, agentId: string): Promise<string | undefined> {
  const agent = (await fetchMyAgents(client)).find(({ userId }) => userId === agentId);
  return agent?.signedIn ? (agent.computer ?? "") : undefined;
}
