import type { Room } from "matrix-js-sdk";
import { isListedAsDirect } from "./directChats.ts";
import { readPendingInvitee } from "./pendingInvitee.ts";
import { useRoomsStore } from "./roomsStore.ts";

export function isDirectChat(room: Room): boolean {
  return isListedAsDirect(room.client, room.roomId) || readPendingInvitee(room) !== undefined;
}

/** As the chat list says. It has no row for a chat whose invitation isn't answered yet. */
export function useIsDirectChat(roomId: string, room: Room | null | undefined): boolean {
  return useRoomsStore(({ rooms }) => rooms[roomId]?.isDirect ?? (room ? isDirectChat(room) : false));
}
