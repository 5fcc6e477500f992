/*
 * Finds the goal record for a timeline row, or nothing if the row doesn't start a goal. The
 * store's record comes first; without one, a provisional record is folded from the row's own
 * content.
 */
import { useMemo } from "react";
import { getLastAgentOwner } from "../../../model/agents/agentMarks.ts";
import { foldGoal } from "../../../model/goals/foldGoal.ts";
import { isGoalRootContent } from "../../../model/goals/goalContent.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useGoal } from "../../../model/goals/useGoals.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** The goal that a message starts. Until its thread is read, it is what the message itself says. */
export function useGoalOfRow(row: TimelineEvent): GoalRecord | undefined {
  const isRoot = isGoalRootContent(row.content);
  // Hooks can't be skipped, so rows that start no goal ask with undefined.
  const known = useGoal(row.roomId, isRoot ? row.eventId : undefined);
  const started = useMemo(() => {
    if (!isRoot || known) return undefined;
    const { eventId: id, content, sender, timestamp: ts } = row;
    // The empty list stands for the replies: no later change of the goal shows until the store has
    // its record.
    return foldGoal(id, { id, content, sender, ts }, [], { ownerOf: getLastAgentOwner }) ?? undefined;
  }, [isRoot, known, row]);
  return known ?? started;
}
