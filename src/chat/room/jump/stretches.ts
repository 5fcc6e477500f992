import { EventType, type IEvent, type Room } from "matrix-js-sdk";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** Where a stretch ends, and where the server goes on from there: nowhere if that is the start of the room. */
interface StretchEnd {
  id: string;
  time: number;
  token?: string;
}

/** Events that follow each other without a gap. */
export interface Stretch {
  ids: ReadonlySet<string>;
  oldest: StretchEnd;
  newest: StretchEnd;
}

const endAt = (
  { event_id: id = "", origin_server_ts: time = 0, type }: Partial<IEvent> = {},
  token?: string,
): StretchEnd => ({
  id,
  time,
  // The server names a further place even before the first event.
  token: type === EventType.RoomCreate ? undefined : token,
});

/** Others are missing beyond it. */
export const isOpen = (room: Room, { id, token }: StretchEnd): boolean =>
  token !== undefined && !room.findEventById(id);

/** The last row of each stretch that doesn't reach the next message. */
export function rowsAboveGaps(
  room: Room,
  stretches: readonly Stretch[],
  rows: readonly TimelineEvent[],
): ReadonlySet<string | undefined> {
  const cut = stretches.filter(({ newest }) => isOpen(room, newest));
  return new Set(cut.map(({ ids }) => rows.findLast(({ eventId }) => ids.has(eventId))?.eventId));
}

/** Adds events, given oldest first, to those stretches that hold some of them already; all these become one. */
export function addStretch(
  stretches: Stretch[],
  events: readonly Partial<IEvent>[],
  { start, end }: { start?: string; end?: string },
): void {
  const ids = new Set(events.map(({ event_id: id = "" }) => id));
  const added = { ids, oldest: endAt(events[0], start), newest: endAt(events.at(-1), end) };
  const joined = stretches.filter((stretch) => [...ids].some((id) => stretch.ids.has(id)));
  for (const known of joined) {
    if (known.ids.has(added.oldest.id)) added.oldest = known.oldest;
    if (known.ids.has(added.newest.id)) added.newest = known.newest;
    for (const id of known.ids) ids.add(id);
    stretches.splice(stretches.indexOf(known), 1);
  }
  stretches.push(added);
}
