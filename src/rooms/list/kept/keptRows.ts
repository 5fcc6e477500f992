import type { ChatListRoom, MentionMark } from "../../../model/rooms/chatListRoom.ts";
import type { RoomFlags } from "../../roomFlags.ts";

/*
 * The rooms that the client has kept can be older than the kept list: they lack a pin that was set just before the page
 * ended, and count what was read long since. Until the server has answered, each row keeps its flags, and counts no more
 * than it did in the kept list.
 */

type RowState = RoomFlags & Pick<ChatListRoom, "unreadCount">;

let keptRows = new Map<string, ChatListRoom>();
const heldRoomIds = new Set<string>();

export function holdKeptRows(rows: readonly ChatListRoom[]): void {
  keptRows = new Map(rows.map((row) => [row.roomId, row]));
}

/** Counting asks the push rules about each message. Unless the user has read here since, that waits for the server, too. */
export function heldByKeptRow(
  roomId: string,
  flags: RoomFlags,
  countUnread: () => number,
  hasReadSince: boolean,
): RowState {
  const kept = keptRows.get(roomId);
  if (!kept) return { ...flags, unreadCount: countUnread() };
  const { isMuted, isPinned, isArchived, isMarkedUnread, unreadCount } = kept;
  const now = { ...flags, unreadCount: unreadCount > 0 && !hasReadSince ? Infinity : countUnread() };
  const held = {
    isMuted,
    isPinned,
    isArchived,
    isMarkedUnread,
    unreadCount: Math.min(unreadCount, now.unreadCount),
  };
  const fields = Object.keys(held) as (keyof RowState)[];
  if (fields.some((field) => held[field] !== now[field])) heldRoomIds.add(roomId);
  return held;
}

/** With its count, a row also keeps the mark of what mentions the user. */
export function heldMentions(roomId: string): MentionMark | undefined {
  const kept = keptRows.get(roomId);
  return kept && { mentionsMe: kept.mentionsMe, mentionedAt: kept.mentionedAt, mentionedPast: kept.mentionedPast };
}

/** Gives the rooms that have more to say than their kept row did. */
export function releaseKeptRows(): string[] {
  const roomIds = [...heldRoomIds];
  keptRows.clear();
  heldRoomIds.clear();
  return roomIds;
}
