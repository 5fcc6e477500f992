import { EventType, HTTPError, KnownMembership, type MatrixClient, type MatrixEvent, type Room } from "matrix-js-sdk";
import { isDeadEnd } from "./deadEnd.ts";
import { directRoomsWith } from "./directChats.ts";
import { isMadeByMeFor, isMadeForMeBy, isMarkedForOthers } from "./pendingInvitee.ts";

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
  return membership ? isThere(membership) : !room.membersLoaded();
}

const isThere = (membership?: string): boolean =>
  membership === KnownMembership.Join || membership === KnownMembership.Invite;

/**
 * Whether a room that is marked or listed as the chat with somebody still is it. It ends when they go and others are there:
 * anybody can make a chat with the user, let a third person in and leave, and would pass it off as the chat of those two.
 */
export function isStillChatWith(room: Room, userId: string): boolean {
  if (isMarkedForOthers(room)) return false;
  const count = room.getInvitedAndJoinedMemberCount();
  const membership = room.getMember(userId)?.membership;
  if (count < 2 || isThere(membership)) return true;
  // Of who has left, a device that loads the room anew isn't told. But it knows all those who are there, if they are few.
  return !membership && room.getMembers().filter((member) => isThere(member.membership)).length < count;
}

/** Whether it's theirs and the user's alone. Whoever else is there reads along, and a chat of two doesn't say who writes. */
export const isPrivateWith = (room: Room, userId: string): boolean =>
  room.getInvitedAndJoinedMemberCount() <= 2 && isStillChatWith(room, userId);

/** A third person made the room. Who did needn't come with an invitation. */
export function isMadeByAnother(room: Room, userId: string): boolean {
  const creator = room.currentState.getStateEvents(EventType.RoomCreate, "")?.getSender();
  return creator !== undefined && creator !== room.myUserId && creator !== userId;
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
    if (room.roomId === skippedRoomId || !areAloneIn(room, userId)) return false;
    return listed.includes(room.roomId) || isMadeByMeFor(room, userId) || isMadeForMeBy(room, userId);
  });
}

export function findDMCreatedForMeBy(client: MatrixClient, userId: string): Room | undefined {
  return client.getRooms().find((room) => areAloneIn(room, userId) && isMadeForMeBy(room, userId));
}

/** Who invites the user into this room, when it is to be their direct chat. Nobody can ask that for a third person's. */
export function directInviterOf(room: Room | null): string | undefined {
  const event = room && isInvited(room) ? ownMemberEvent(room) : undefined;
  const inviter = event?.getContent().is_direct === true ? event.getSender() : undefined;
  return room && inviter && !isMadeByAnother(room, inviter) ? inviter : undefined;
}

export function directInvitesFrom(client: MatrixClient, userId: string): Room[] {
  return client.getRooms().filter((room) => directInviterOf(room) === userId);
}

function areAloneIn(room: Room, userId: string): boolean {
  const isThere = room.hasMembershipState(userId, KnownMembership.Join);
  return isJoined(room) && !isDeadEnd(room) && isThere && isPrivateWith(room, userId);
}
