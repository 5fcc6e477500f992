import type { MatrixEvent, Room } from "matrix-js-sdk";
import { redactionTargetId } from "./fetchedEvents.ts";

/** Everything of a room that the client holds: the parts before a gap first, then the live timeline. */
export function loadedEvents(room: Room): MatrixEvent[] {
  const live = room.getLiveTimeline();
  const older = room
    .getUnfilteredTimelineSet()
    .getTimelines()
    .filter((fragment) => fragment !== live);
  return [...older, live].flatMap((fragment) => fragment.getEvents());
}

/** The client applies a deletion only when it arrives live. One that came with an older page leaves its target whole. */
export function deletedIds(events: readonly MatrixEvent[]): Set<string> {
  const deleted = new Set<string>();
  for (const event of events) {
    if (event.isRedacted()) deleted.add(event.getId() ?? "");
    const target = redactionTargetId(event);
    if (target) deleted.add(target);
  }
  return deleted;
}
