import type { MatrixClient } from "matrix-js-sdk";
import { answerAgentSignIn } from "../../app/client/agentsApi.ts";
import { readRefusal } from "../../app/errors/readRefusal.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import type { ComputerSigninRequest } from "./computerSigninRequests.ts";

export type ComputerSigninAnswer = Parameters<typeof answerAgentSignIn>[2];

/**
 * Answers an agent's computer. The reply can get lost after the computer was let in, and the browser may have sent the
 * answer a second time: so a failed "allow" counts when the agent now runs elsewhere, unless the number was wrong.
 */
export async function answerComputerSignin(
  client: MatrixClient,
  { id, agentId }: ComputerSigninRequest,
  answer: ComputerSigninAnswer,
): Promise<void> {
  const before = computerOf(agentId);
  try {
    await answerAgentSignIn(client, id, answer);
  } catch (failure) {
    if (!answer.allow || readRefusal(failure).status === 403) throw failure;
    await useMyAgentsStore.getState().load();
    if (computerOf(agentId) === before) throw failure;
  }
}

/** Nothing while the agent runs nowhere. */
function computerOf(agentId: string): string | undefined {
  const agent = useMyAgentsStore.getState().agents.find(({ userId }) => userId === agentId);
  return agent?.signedIn ? (agent.computer ?? "") : undefined;
}
