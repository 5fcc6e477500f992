import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { joinNames } from "../../../text/nameList.ts";

/** The titles of the goals that keep a message, also as an earlier version; empty when none does. */
export function useGoalsSavingMessage(roomId: string, eventId: string): string {
  return useGoalsStore((state) => joinNames(titlesByMessage(recordsOf(state.byRoom, roomId)).get(eventId) ?? []));
}

/** Every bubble asks at every change of any goal. */
const indexes = new WeakMap<ReadonlyMap<string, GoalRecord>, ReadonlyMap<string, string[]>>();

function titlesByMessage(goals: ReadonlyMap<string, GoalRecord>): ReadonlyMap<string, string[]> {
  const known = indexes.get(goals);
  if (known) return known;
  const titles = new Map<string, string[]>();
  for (const { title, saved } of goals.values()) {
    for (const { eventId, earlier } of saved) {
      for (const id of [eventId, ...earlier]) titles.set(id, [...(titles.get(id) ?? []), title]);
    }
  }
  indexes.set(goals, titles);
  return titles;
}
