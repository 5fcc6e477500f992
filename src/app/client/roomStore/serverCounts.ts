import type { ISyncResponse } from "matrix-js-sdk";

/*
 * How many messages of a room the server counts as unread, its threads left out. The library keeps that for rooms in clear
 * only; in encrypted ones it counts what it has loaded, and a sync brings the last few messages of many.
 */
const unreadCounts = new Map<string, number>();

export type JoinedRooms = Partial<ISyncResponse["rooms"]["join"]>;

export const serverUnreadCount = (roomId: string): number => unreadCounts.get(roomId) ?? 0;

export function noteServerCounts(rooms: JoinedRooms | undefined): void {
  for (const [roomId, room] of Object.entries(rooms ?? {})) {
    const count: unknown = room?.unread_notifications?.notification_count;
    if (typeof count === "number") unreadCounts.set(roomId, count);
  }
}
