import { useMemo } from "react";
import type { TimelineEvent } from "../../../chat/timeline/timelineEvent.ts";
import { getAgentOwner } from "../../identity/agentMarks.ts";
import { foldGoal } from "../content/foldGoal.ts";
import { isGoalRootContent } from "../content/goalContent.ts";
import type { GoalRecord } from "../content/goalRecord.ts";
import { useGoal } from "../useGoals.ts";

/** The goal that a message starts. Until its thread is read, it is what the message itself says. */
export function useGoalOfRow(row: TimelineEvent): GoalRecord | undefined {
  const isRoot = isGoalRootContent(row.content);
  const known = useGoal(row.roomId, isRoot ? row.eventId : undefined);
  const started = useMemo(() => {
    if (!isRoot || known) return undefined;
    const { eventId: id, content, sender, timestamp: ts } = row;
    return foldGoal(id, { id, content, sender, ts }, [], { ownerOf: getAgentOwner }) ?? undefined;
  }, [isRoot, known, row]);
  return known ?? started;
}
