import { useMemo } from "react";
import { useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";

/** The changes of a room's goals that their senders had no right to. */
export function useIgnoredGoalChanges(roomId: string): ReadonlySet<string> {
  // One text, so that other changes to goals don't reach the timeline.
  const ids = useGoalsStore((state) =>
    [...recordsOf(state.byRoom, roomId).values()].flatMap(({ ignored }) => ignored).join(" "),
  );
  return useMemo(() => new Set(ids.split(" ")), [ids]);
}
