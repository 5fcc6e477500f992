import { Direction, type EventTimeline, type MatrixEvent, type Room } from "matrix-js-sdk";
import { forgetRestorePoint } from "../../history/restoreHistory.ts";

/*
 * When a sync has more news than it may bring, the client sets the timeline aside as a fragment and begins a new one.
 * Paging back links the two, but leaves them two. The chat and the kept history want one.
 */

export const isSplit = (room: Room): boolean => room.getUnfilteredTimelineSet().getTimelines().length > 1;

/** Takes a fragment out of the room. Gives its events, newest first. */
function takeOut(room: Room, fragment: EventTimeline): MatrixEvent[] {
  const timelineSet = room.getUnfilteredTimelineSet();
  const events = fragment.getEvents().toReversed();
  for (const event of events) timelineSet.removeEvent(event.getId() ?? "");
  const fragments = timelineSet.getTimelines();
  fragments.splice(fragments.indexOf(fragment), 1);
  return events;
}

/** Moves all fragments that are linked to the live timeline into it. It pages on from the oldest of them. */
export function mergeOlderFragments(room: Room): void {
  const live = room.getLiveTimeline();
  let older = live.getNeighbouringTimeline(Direction.Backward);
  if (!older) return;
  // The client has no way to undo a link.
  Object.assign(live, { prevTimeline: null });
  for (; older; older = older.getNeighbouringTimeline(Direction.Backward)) {
    const token = older.getPaginationToken(Direction.Backward);
    const events = takeOut(room, older);
    const news = events.filter((event) => event.forwardLooking);
    room.getUnfilteredTimelineSet().addEventsToTimeline(events, true, false, live, token);
    // They are what the room's members are known by. Added as old ones, they would tell who somebody was before.
    for (const event of news) event.forwardLooking = true;
    live.setPaginationToken(token, Direction.Backward);
  }
}

/** Lets go of fragments that aren't linked to the live timeline. Their messages come again with paging back. */
export function dropFragments(room: Room, which: (fragment: EventTimeline) => boolean): void {
  const live = room.getLiveTimeline();
  const fragments = room.getUnfilteredTimelineSet().getTimelines();
  for (const fragment of fragments.filter((one) => one !== live && which(one))) {
    takeOut(room, fragment);
    forgetRestorePoint(room);
  }
}
