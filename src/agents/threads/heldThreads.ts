import type { MatrixClient, Room } from "matrix-js-sdk";
import { Thread } from "./Thread.ts";

/** By room ID, then by root ID. They go with their client. */
const threads = new WeakMap<MatrixClient, Map<string, Map<string, Thread>>>();

function threadsOf(client: MatrixClient, roomId: string): Map<string, Thread> {
  const byRoom = threads.get(client) ?? new Map<string, Map<string, Thread>>();
  threads.set(client, byRoom);
  const held = byRoom.get(roomId) ?? new Map<string, Thread>();
  byRoom.set(roomId, held);
  return held;
}

/** The one copy of a thread that topics and goals read from. */
export function heldThread(client: MatrixClient, room: Room, rootId: string): Thread {
  const held = threadsOf(client, room.roomId);
  const thread = held.get(rootId) ?? new Thread(client, room, rootId);
  held.set(rootId, thread);
  return thread;
}

/** The thread that an event is the root or a reply of, as far as it was read in this page. */
export function findHeldThread(client: MatrixClient, roomId: string, eventId: string): Thread | undefined {
  const held = threadsOf(client, roomId);
  return held.get(eventId) ?? [...held.values()].find((thread) => thread.holds(eventId));
}

/** After a gap in the sync: what was edited or deleted in it is never told. */
export function forgetThreads(client: MatrixClient, roomId: string): void {
  threads.get(client)?.delete(roomId);
}
