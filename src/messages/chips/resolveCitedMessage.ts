import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../app/client/events/fetchedEvents.ts";
import type { EventRef } from "../text/eventRefs.ts";

/** Where a cited message is to be had: from the room, or from the server. */
export interface CitedTarget {
  roomId: string;
  eventId: string;
}

/** A whole ID may lie in any joined room. The beginning of one must fit exactly one event of this room. */
export function resolveCitedMessage(
  client: MatrixClient,
  roomId: string,
  { id, full }: EventRef,
  rowIds: readonly string[] = [],
): CitedTarget | undefined {
  const room = client.getRoom(roomId);
  if (full) {
    const rooms = [room, ...client.getRooms().filter((other) => other.getMyMembership() === "join")];
    return { roomId: rooms.find((each) => each?.findEventById(id))?.roomId ?? roomId, eventId: id };
  }
  const known = [...rowIds, ...(room ? loadedEventIds(room) : [])];
  const [eventId, another] = new Set(known.filter((each) => each.startsWith(id)));
  return eventId && !another ? { roomId, eventId } : undefined;
}

function loadedEventIds(room: Room): string[] {
  const timelines = room.getTimelineSets().flatMap((set) => set.getTimelines());
  // Of a deleted message that isn't kept on the device, the deletion still tells the ID.
  return timelines.flatMap((timeline) =>
    timeline.getEvents().flatMap((event) => [event.getId() ?? "", redactionTargetId(event) ?? ""]),
  );
}

/** Whether an event has a row of its own to jump to. */
export function isLinkableMessage(event: MatrixEvent): boolean {
  if (event.isState() || event.isRelation("m.replace")) return false;
  return event.getType() === "m.room.message" || event.isRedacted();
}
