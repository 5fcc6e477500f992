import type { Room, RoomMember } from "matrix-js-sdk";

/** The other side of a direct chat, once they have joined. */
export function partnerOf(room: Room): RoomMember | undefined {
  return room.getJoinedMembers().find(({ userId }) => userId !== room.myUserId);
}
