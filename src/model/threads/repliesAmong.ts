import { getClient } from "../../app/client/clientState.ts";
import type { TimelineEvent } from "../messages/timelineEvent.ts";

/** Those of a thread's rows that are shown and counted as its replies: not the root, and nothing of blocked people. */
export function repliesAmong(
  rows: readonly TimelineEvent[],
  rootId: string,
  blocked: readonly string[] = getClient()?.getIgnoredUsers() ?? [],
): TimelineEvent[] {
  return rows.filter((row) => row.eventId !== rootId && !blocked.includes(row.sender));
}
