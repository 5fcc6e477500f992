import type { MatrixEvent, Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../app/client/events/fetchedEvents.ts";

/* Parts of threads that no sync has brought. The room lists such replies among the others, though its timeline has no place for them. */

const fetchedReplies = new WeakMap<Room, Map<string, MatrixEvent>>();

export function addFetchedReplies(room: Room, replies: readonly MatrixEvent[]): void {
  const fetched = fetchedReplies.get(room) ?? new Map<string, MatrixEvent>();
  fetchedReplies.set(room, fetched);
  for (const reply of replies) {
    const eventId = reply.getId() ?? "";
    if (fetched.has(eventId) || room.findEventById(eventId)) continue;
    fetched.set(eventId, reply);
    room.relations.aggregateChildEvent(reply);
  }
}

const fetchedRoots = new WeakMap<Room, Map<string, MatrixEvent>>();

export function addFetchedRoot(room: Room, root: MatrixEvent): void {
  fetchedRoots.set(room, new Map(fetchedRoots.get(room)).set(root.getId() ?? "", root));
}

/** Among what the last syncs have brought. */
export const findDeletion = (room: Room, eventId: string): MatrixEvent | undefined =>
  room
    .getLiveTimeline()
    .getEvents()
    .find((event) => redactionTargetId(event) === eventId);

/** The message that a thread began with, if the room holds it or it was sent for. */
export function findThreadRoot(room: Room, rootId: string): MatrixEvent | undefined {
  const held = room.findEventById(rootId);
  if (held) return held;
  const root = fetchedRoots.get(room)?.get(rootId);
  if (!root || root.isRedacted()) return root;
  const deletion = findDeletion(room, rootId);
  // Of what is in no timeline, the client strikes nothing out.
  if (deletion) root.makeRedacted(deletion, room);
  return root;
}

/** Without those that were deleted since. */
export function listFetchedReplies(room: Room): MatrixEvent[] {
  const fetched = fetchedReplies.get(room);
  if (!fetched) return [];
  for (const event of room.getLiveTimeline().getEvents()) {
    const deletedId = redactionTargetId(event) ?? "";
    fetched.get(deletedId)?.makeRedacted(event, room);
    fetched.delete(deletedId);
  }
  return [...fetched.values()];
}
