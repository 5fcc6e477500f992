import type { ISyncResponse } from "matrix-js-sdk";

/**
 * What the server counts as unread in a room. The library keeps that for rooms in clear only; in encrypted ones it counts
 * what it has loaded, and a sync brings the last few messages of many.
 */
interface ServerCounts {
  /** Outside of the threads. */
  messages: number;
  /** Those of them that name the user. */
  highlights: number;
  /** The replies of each thread that has some, by its root. */
  threads: ReadonlyMap<string, number>;
}

export type JoinedRooms = Partial<ISyncResponse["rooms"]["join"]>;

const NOTHING: ServerCounts = { messages: 0, highlights: 0, threads: new Map() };

const countsByRoom = new Map<string, ServerCounts>();

export const serverCounts = (roomId: string): ServerCounts => countsByRoom.get(roomId) ?? NOTHING;

export function noteServerCounts(rooms: JoinedRooms | undefined): void {
  for (const [roomId, room] of Object.entries(rooms ?? {})) {
    if (!room?.unread_notifications) continue;
    const { notification_count: counted, highlight_count: highlights = 0 } = room.unread_notifications;
    const threads = Object.entries(room.unread_thread_notifications ?? {});
    countsByRoom.set(roomId, {
      messages: counted || highlights,
      highlights,
      threads: new Map(threads.flatMap(([rootId, { notification_count: count }]) => (count ? [[rootId, count]] : []))),
    });
  }
}
