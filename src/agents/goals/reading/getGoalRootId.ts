/*
 * Finds the goal that an event concerns, first by its content, then by the thread it stands in.
 */
import type { MatrixEvent } from "matrix-js-sdk";
import { isGoalRootContent, isGoalUpdateContent } from "../../../model/goals/goalContent.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import { firstContentOf } from "../../threads/threadEvent.ts";

/** The goal that an event starts, changes or adds a message to. */
export function getGoalRootId(roomId: string, event: MatrixEvent): string | undefined {
  const content = firstContentOf(event);
  if (isGoalRootContent(content)) return event.getId();
  const rootId = threadRootOf(event);
  if (!rootId) return undefined;
  // A change names its goal even before the store has it. A plain reply counts only once the goal
  // is known, since other threads have replies too.
  return isGoalUpdateContent(content) || isKnownGoal(roomId, rootId) ? rootId : undefined;
}

export function isKnownGoal(roomId: string, rootId: string): boolean {
  return recordsOf(useGoalsStore.getState().byRoom, roomId).has(rootId);
}
