import type { ChatListRoom } from "../../model/rooms/chatListRoom.ts";

type CountedRoom = Pick<ChatListRoom, "unreadCount" | "isMarkedUnread" | "isMuted" | "isArchived">;

/** What a badge over several chats says. Muted and archived chats stay silent; a chat marked unread counts as one. */
export function sumUnreadCounts(rooms: Iterable<CountedRoom>): number {
  let sum = 0;
  for (const room of rooms) {
    if (!room.isMuted && !room.isArchived) sum += room.unreadCount || (room.isMarkedUnread ? 1 : 0);
  }
  return sum;
}
