import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";

/*
 * The rooms that the client has kept can be older than the kept list, and count what was read long since. Until the
 * server has answered, no row counts more than it did in the kept list.
 */

let keptUnreadCaps = new Map<string, number>();
const cappedRoomIds = new Set<string>();

export function setKeptUnreadCaps(rows: readonly ChatListRoom[]): void {
  keptUnreadCaps = new Map(rows.map((row) => [row.roomId, row.unreadCount]));
}

export function cappedByKeptList(roomId: string, count: number): number {
  const cap = keptUnreadCaps.get(roomId) ?? count;
  if (cap < count) cappedRoomIds.add(roomId);
  return Math.min(cap, count);
}

/** Gives the rooms whose count was held down. */
export function dropKeptUnreadCaps(): string[] {
  const roomIds = [...cappedRoomIds];
  keptUnreadCaps.clear();
  cappedRoomIds.clear();
  return roomIds;
}
