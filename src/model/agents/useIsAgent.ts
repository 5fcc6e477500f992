import { useFromAgentMarks } from "./agentMarks.ts";
import { guessIdentity } from "./guessIdentity.ts";

/** Whether somebody is an agent. The view draws again only when the answer changes, so rows of long lists can ask. */
export function useIsAgent(userId: string | null | undefined, displayName?: string | null): boolean {
  return useFromAgentMarks(() => Boolean(userId) && guessIdentity(userId ?? "", displayName).kind === "agent");
}
