import { EventType, type Room } from "matrix-js-sdk";

/** In the creation content of every direct chat that this app makes: who it was made for. */
export const PENDING_INVITEE_KEY = "tamsel_pending_invitee";

interface PendingInvitee {
  invitee: string;
  creator: string;
}

/**
 * Who made a direct chat for whom. The user is always one of the two: anybody can write any name into a room of their
 * own, and a stranger's room must not pass as the chat with a third person.
 */
export function readPendingInvitee(room: Room): PendingInvitee | undefined {
  const mark = readMark(room);
  return mark && isOneOf(mark, room.myUserId) ? mark : undefined;
}

/** Somebody made this room as the chat of two others, whatever an older version of the app has listed it as. */
export function isMarkedForOthers(room: Room): boolean {
  const mark = readMark(room);
  return mark !== undefined && !isOneOf(mark, room.myUserId);
}

const isOneOf = ({ invitee, creator }: PendingInvitee, userId: string): boolean =>
  invitee === userId || creator === userId;

function readMark(room: Room): PendingInvitee | undefined {
  const creation = room.currentState.getStateEvents(EventType.RoomCreate, "");
  const invitee: unknown = creation?.getContent()[PENDING_INVITEE_KEY];
  const creator = creation?.getSender();
  return typeof invitee === "string" && invitee.startsWith("@") && creator ? { invitee, creator } : undefined;
}

/** The other side of a direct chat that this app has made, wherever they are now. */
export function markedPartnerOf(room: Room): string | undefined {
  const marker = readPendingInvitee(room);
  return marker?.creator === room.myUserId ? marker.invitee : marker?.creator;
}

export function isMadeByMeFor(room: Room, userId: string): boolean {
  const marker = readPendingInvitee(room);
  return marker?.creator === room.myUserId && marker.invitee === userId;
}

export function isMadeForMeBy(room: Room, userId: string): boolean {
  const marker = readPendingInvitee(room);
  return marker?.creator === userId && marker.invitee === room.myUserId;
}
