import type { MatrixClient } from "matrix-js-sdk";
import { answerAgentSignIn } from "../../app/client/agentsApi.ts";
import { useMyAgentsStore } from "../../model/agents/myAgentsStore.ts";
import { translate } from "../../text/translate.ts";
import type { ComputerSigninRequest } from "./computerSigninRequests.ts";

export type ComputerSigninAnswer = Parameters<typeof answerAgentSignIn>[2];

/**
 * Answers an agent's computer. The reply can get lost after the computer was let in, and the browser may have sent the
 * answer a second time: so a failed "allow" counts when the agent now runs there.
 */
export async function answerComputerSignin(
  client: MatrixClient,
  { id, agentId, device }: ComputerSigninRequest,
  answer: ComputerSigninAnswer,
): Promise<void> {
  const before = computerOf(agentId);
  try {
    await answerAgentSignIn(client, id, answer);
  } catch (failure) {
    if (!answer.allow) throw failure;
    await useMyAgentsStore.getState().load();
    const now = computerOf(agentId);
    if (now === before || now !== device) throw failure;
  }
}

/** As the request names it; nothing while the agent runs nowhere. */
function computerOf(agentId: string): string | undefined {
  const agent = useMyAgentsStore.getState().agents.find(({ userId }) => userId === agentId);
  return agent?.signedIn ? (agent.computer ?? translate("agents.allowComputer.unknownDevice")) : undefined;
}
