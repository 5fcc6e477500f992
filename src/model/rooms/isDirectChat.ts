import type { Room } from "matrix-js-sdk";
import { listedUsersOf } from "./directChats.ts";
import { isPrivateWith } from "./findDirectChats.ts";
import { markedPartnerOf } from "./pendingInvitee.ts";
import { useRoomsStore } from "./roomsStore.ts";

export function isDirectChat(room: Room): boolean {
  const partners = [markedPartnerOf(room) ?? [], listedUsersOf(room.client, room.roomId)].flat();
  return partners.some((userId) => isPrivateWith(room, userId));
}

/** As the chat list says. It has no row for a chat whose invitation isn't answered yet. */
export function useIsDirectChat(roomId: string, room: Room | null | undefined): boolean {
  return useRoomsStore(({ rooms }) => rooms[roomId]?.isDirect ?? (room ? isDirectChat(room) : false));
}
