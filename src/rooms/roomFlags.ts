import type { MatrixClient, Room } from "matrix-js-sdk";
import { readRoomPreferences } from "./roomPreferences.ts";

export interface RoomFlags {
  isMuted: boolean;
  isPinned: boolean;
  isArchived: boolean;
  isMarkedUnread: boolean;
}

/** What the user has set for a chat. It lives in their account, so it's the same on every device. */
export function getRoomFlags(client: MatrixClient, room: Room): RoomFlags {
  const actions: readonly unknown[] = client.getRoomPushRule("global", room.roomId)?.actions ?? [];
  return {
    isMuted: actions.includes("dont_notify"),
    isPinned: "m.favourite" in room.tags,
    isArchived: readRoomPreferences(room).archived === true,
    isMarkedUnread: room.getAccountData("m.marked_unread")?.getContent().unread === true,
  };
}
