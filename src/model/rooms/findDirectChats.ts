import { EventType, HTTPError, KnownMembership, type MatrixClient, type MatrixEvent, type Room } from "matrix-js-sdk";
import { directRoomsWith } from "./directChats.ts";
import { isMadeByMeFor, isMadeForMeBy } from "./pendingInvitee.ts";

export const isJoined = (room?: Room | null): boolean => room?.getMyMembership() === KnownMembership.Join;
export const isInvited = (room: Room): boolean => room.getMyMembership() === KnownMembership.Invite;

export function ownMemberEvent(room: Room | null): MatrixEvent | undefined {
  return room?.currentState.getStateEvents(EventType.RoomMember, room.myUserId) ?? undefined;
}

/** Members load lazily, so the server may have to say. Without its answer they count as there: no second chat is made. */
export async function getMembershipOf(client: MatrixClient, roomId: string, userId: string): Promise<string> {
  const known = client.getRoom(roomId)?.getMember(userId)?.membership;
  return known ?? (await askMembershipOf(client, roomId, userId).catch(() => KnownMembership.Join));
}

/** Whether somebody is in a room or invited to it. Until the members are loaded, who isn't at hand counts as there. */
export function isExpectedIn(room: Room, userId: string): boolean {
  const membership = room.getMember(userId)?.membership;
  if (!membership) return !room.membersLoaded();
  return membership === KnownMembership.Join || membership === KnownMembership.Invite;
}

/** By the server's word of this moment: the sync may lag behind it. */
export async function askMembershipOf(client: MatrixClient, roomId: string, userId: string): Promise<string> {
  try {
    const { membership } = await client.getStateEvent(roomId, EventType.RoomMember, userId);
    return typeof membership === "string" ? membership : KnownMembership.Leave;
  } catch (error) {
    if (error instanceof HTTPError && error.httpStatus === 404) return KnownMembership.Leave;
    throw error;
  }
}

/** The direct chat that both are in. A group that happens to have only these two members is none. */
export function findJoinedDMWith(client: MatrixClient, userId: string, skippedRoomId?: string): Room | undefined {
  const listed = directRoomsWith(client, userId);
  return client.getRooms().find((room) => {
    if (room.roomId === skippedRoomId || !areBothIn(room, userId) || room.getJoinedMemberCount() > 2) return false;
    return listed.includes(room.roomId) || isMadeByMeFor(room, userId) || isMadeForMeBy(room, userId);
  });
}

export function findDMCreatedForMeBy(client: MatrixClient, userId: string): Room | undefined {
  return client.getRooms().find((room) => areBothIn(room, userId) && isMadeForMeBy(room, userId));
}

/** Who invites the user into this room, when it is to be their direct chat. */
export function directInviterOf(room: Room | null): string | undefined {
  const event = room && isInvited(room) ? ownMemberEvent(room) : undefined;
  return event?.getContent().is_direct === true ? event.getSender() : undefined;
}

export function directInvitesFrom(client: MatrixClient, userId: string): Room[] {
  return client.getRooms().filter((room) => directInviterOf(room) === userId);
}

function areBothIn(room: Room, userId: string): boolean {
  return isJoined(room) && room.hasMembershipState(userId, KnownMembership.Join);
}
