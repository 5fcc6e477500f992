/*
 * Turns the members' read receipts into lists of readers by event, and writes these to the
 * timeline rows whose list has changed.
 */
import type { Room } from "matrix-js-sdk";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { isSameValue } from "../timeline/sameRow.ts";

/** By event: the other members whose receipt stands at it. */
export function indexReadMarks(room: Room): Map<string, string[]> {
  const marks = new Map<string, string[]>();
  for (const { userId } of room.getMembers()) {
    const eventId = userId === room.myUserId ? undefined : room.getReadReceiptForUserId(userId)?.eventId;
    if (eventId) marks.set(eventId, [...(marks.get(eventId) ?? []), userId]);
  }
  return marks;
}

export function refreshReadMarks(room: Room): void {
  const marks = indexReadMarks(room);
  const { getTimeline, updateTimelineEvents } = useTimelineStore.getState();
  // When a receipt moves from one message to the next, both rows change: the old one has no entry
  // in the marks, so undefined clears its readers. Rows of state events are passed over.
  const moved = getTimeline(room.roomId).flatMap(({ eventId, readBy, stateKey }) => {
    const readers = marks.get(eventId);
    return stateKey !== undefined || isSameValue(readBy ?? [], readers ?? [])
      ? []
      : [{ eventId, updates: { readBy: readers } }];
  });
  updateTimelineEvents(room.roomId, moved);
}
