/*
 * Combines the room's timeline with the ignored users; while nobody is ignored the timeline's own
 * array is returned, so an unchanged timeline keeps its reference.
 */
import { useMemo } from "react";
import { useIgnoredUsers } from "../people/ignoredUsers.ts";
import type { TimelineEvent } from "./timelineEvent.ts";
import { useTimeline } from "./timelineStore.ts";

/** A chat's rows without those of blocked people. */
export function useVisibleRows(roomId: string): readonly TimelineEvent[] {
  const rows = useTimeline(roomId);
  const ignored = useIgnoredUsers();
  return useMemo(
    () => (ignored.length > 0 ? rows.filter(({ sender }) => !ignored.includes(sender)) : rows),
    [rows, ignored],
  );
}
