import { useCopy } from "../../app/ui/useCopy.ts";
import { markTipSeen } from "../onboarding/saveOnboarding.ts";
import { getAgentConnectInstructions } from "./connectInstructions.ts";

/** An agent's connect instructions, or those that move it. The button shows for good that they were copied. */
export function useCopyInstructions(agentId: string, move = false) {
  const { copied, copy } = useCopy(Infinity);
  const instructions = getAgentConnectInstructions(agentId, move);
  async function copyInstructions(): Promise<void> {
    if (await copy(instructions)) markTipSeen("copy");
    else console.error("[Agents] Copy failed:", agentId);
  }
  return { instructions, copied, copyInstructions };
}
