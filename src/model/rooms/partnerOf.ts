import type { Room, RoomMember } from "matrix-js-sdk";
import { listedPartnerOf } from "./directChats.ts";
import { markedPartnerOf } from "./pendingInvitee.ts";

/** Whose direct chat it is by its mark or the account's list, wherever they are now. */
export const namedPartnerOf = (room: Room): string | undefined =>
  markedPartnerOf(room) ?? listedPartnerOf(room.client, room.roomId);

/** The other side of a direct chat, once they have joined. */
export function partnerOf(room: Room): RoomMember | undefined {
  const others = room.getJoinedMembers().filter(({ userId }) => userId !== room.myUserId);
  const partner = namedPartnerOf(room);
  return others.find(({ userId }) => userId === partner) ?? others[0];
}

/** Until the members are loaded, only the account's list may know who the other side of a direct chat is. */
export function partnerIdOf(room: Room): string | undefined {
  const partner = partnerOf(room);
  if (partner || room.membersLoaded()) return partner?.userId;
  const listed = listedPartnerOf(room.client, room.roomId);
  return listed && !room.getMember(listed) ? listed : undefined;
}
