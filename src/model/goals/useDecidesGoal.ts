import { useSessionStore } from "../../app/session/sessionStore.ts";
import { getLastAgentOwner, useFromAgentMarks } from "../agents/agentMarks.ts";
import { goalDecider } from "./foldGoal.ts";
import type { GoalRecord } from "./goalRecord.ts";

/** Whether the signed-in user sets the goal's status. Everybody else's changes of it count for nothing. */
export function useDecidesGoal({ creator }: Pick<GoalRecord, "creator">): boolean {
  const me = useSessionStore((state) => state.userId);
  return useFromAgentMarks(() => goalDecider(creator, getLastAgentOwner)) === me;
}
