/*
 * Gathers the facts by which an invitation is judged, without deciding itself. What the device
 * knows comes first; the server is asked only where that leaves the inviter's standing open.
 */
import { EventType, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { ownMemberEvent } from "../../model/rooms/findDirectChats.ts";
import { type InviteFacts, isDmContact, joinedDirectRooms, readLeftRooms } from "./membershipRules.ts";

export async function assessInvite(
  client: MatrixClient,
  room: Room,
  leftInThisRun: ReadonlySet<string>,
): Promise<InviteFacts> {
  const invitation = ownMemberEvent(room);
  const inviter = invitation?.getSender();
  const isDirect = invitation?.getContent().is_direct === true;
  const blocked = inviter !== undefined && client.isUserIgnored(inviter);
  // The set covers leaves whose write to the account data isn't done yet.
  const leftBefore = leftInThisRun.has(room.roomId) || readLeftRooms(client).includes(room.roomId);
  // For a direct, blocked or once left room the question is skipped, so `inviterIsContact` is
  // false there even for a contact.
  const worthAsking = inviter !== undefined && !isDirect && !blocked && !leftBefore;
  const inviterIsContact = worthAsking && (await confirmDmContact(client, inviter));
  return { me: room.myUserId, inviter, isDirect, inviterIsContact, blocked, leftBefore };
}

/** Where the device only knows that the chat has two members, the server says whether this is the other one. */
async function confirmDmContact(client: MatrixClient, userId: string): Promise<boolean> {
  if (!isDmContact(client, userId)) return false;
  for (const room of joinedDirectRooms(client, userId)) {
    // A failed request counts as no member, and the next room is tried.
    const member =
      room.getMember(userId) ??
      (await client.getStateEvent(room.roomId, EventType.RoomMember, userId).catch(() => null));
    if (member?.membership === KnownMembership.Join) return true;
  }
  return false;
}
