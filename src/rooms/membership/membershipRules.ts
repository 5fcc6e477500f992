import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { directRoomsWith } from "../../model/rooms/directChats.ts";
import { isJoined } from "../../model/rooms/findDirectChats.ts";

/** The rooms that the user left on their own, newest last, in their account. */
export const LEFT_ROOMS_EVENT_TYPE = "im.wyndlark.left_rooms";
export const AUTO_JOIN_MAX_ATTEMPTS = 3;

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [LEFT_ROOMS_EVENT_TYPE]: { rooms: string[] };
  }
}

export interface InviteFacts {
  me: string;
  inviter?: string;
  isDirect: boolean;
  inviterIsContact: boolean;
  blocked: boolean;
  leftBefore: boolean;
}

export function readLeftRooms(client: MatrixClient): string[] {
  const rooms: unknown = client.getAccountData(LEFT_ROOMS_EVENT_TYPE)?.getContent().rooms;
  return Array.isArray(rooms) ? rooms.map(String) : [];
}

/** A group that a contact opens is joined without asking, unless the user left it before. */
export function shouldAutoJoin(invite: InviteFacts): boolean {
  const fromContact = Boolean(invite.inviter) && invite.inviter !== invite.me && invite.inviterIsContact;
  return fromContact && !invite.isDirect && !invite.blocked && !invite.leftBefore;
}

/** The direct chats with a user that the own user is in, as the account lists them. */
export function joinedDirectRooms(client: MatrixClient, userId: string): Room[] {
  return directRoomsWith(client, userId)
    .flatMap((roomId) => client.getRoom(roomId) ?? [])
    .filter(isJoined);
}

/** Whether the user has a direct chat with somebody, judged by what this device knows. */
export function isDmContact(client: MatrixClient, userId: string): boolean {
  return joinedDirectRooms(client, userId).some((room) => {
    const member = room.getMember(userId);
    return member ? member.membership === KnownMembership.Join : room.getJoinedMemberCount() === 2;
  });
}
