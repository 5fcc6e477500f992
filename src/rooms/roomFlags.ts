import type { MatrixClient, Room } from "matrix-js-sdk";
import { isMuted } from "../model/threads/unread/notifyLevel.ts";
import { readRoomPreferences } from "./roomPreferences.ts";

export interface RoomFlags {
  isMuted: boolean;
  isPinned: boolean;
  isArchived: boolean;
  isMarkedUnread: boolean;
}

/** What the user has set for a chat. It lives in their account, so it's the same on every device. */
export function getRoomFlags(client: MatrixClient, room: Room): RoomFlags {
  return {
    isMuted: isMuted(client, room.roomId),
    isPinned: "m.favourite" in room.tags,
    isArchived: readRoomPreferences(room).archived === true,
    isMarkedUnread: room.getAccountData("m.marked_unread")?.getContent().unread === true,
  };
}
