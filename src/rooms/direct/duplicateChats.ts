import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { askMembershipOf, findJoinedDMWith, isJoined } from "../../model/rooms/findDirectChats.ts";
import { useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";
import { fetchNewestMessages } from "../list/previews/fetchNewestMessages.ts";
import { removeFromMDirect } from "./changeDirectChats.ts";

/** Leaves the chats that the user opened for somebody who then came into another one. */
export async function dropDuplicateDMs(client: MatrixClient, userId: string, keptRoomId: string): Promise<void> {
  const rooms = client.getRooms().filter((room) => room.roomId !== keptRoomId && absentPartnerIn(room) === userId);
  for (const { roomId } of rooms) {
    // They may have come in a moment ago, and would write to nobody.
    const membership = await askMembershipOf(client, roomId, userId).catch(() => KnownMembership.Join);
    if (membership !== KnownMembership.Join) await leaveUnlessUsed(client, userId, roomId);
  }
}

/**
 * Leaves one of several direct chats with somebody. Never fails. Where something was written the user stays, and so does
 * the invitation: the other can still come and read it.
 */
export async function leaveUnlessUsed(client: MatrixClient, userId: string, roomId: string): Promise<void> {
  try {
    if (await isUsed(client, roomId)) return;
    await client.leave(roomId);
    const { outgoingInvites, removeOutgoingInvite } = useInvitesStore.getState();
    if (outgoingInvites[userId]?.roomId === roomId) removeOutgoingInvite(userId);
    await removeFromMDirect(client, userId, [roomId]);
  } catch (error) {
    // What stays behind does no harm: the chat that counts is the other one.
    console.warn("[oneDirectChat] Couldn't leave the duplicate chat:", error);
  }
}

/** Somebody has written there, or the user is about to. */
export async function isUsed(client: MatrixClient, roomId: string): Promise<boolean> {
  return ownMessagesOf(roomId).length > 0 || (await fetchNewestMessages(client, roomId)).length > 0;
}

export async function tidyDuplicateDMs(client: MatrixClient): Promise<void> {
  for (const userId of new Set(client.getRooms().flatMap((room) => absentPartnerIn(room) ?? []))) {
    const kept = findJoinedDMWith(client, userId);
    if (kept) await dropDuplicateDMs(client, userId, kept.roomId);
  }
}

/** For whom the user made this direct chat, in which they are alone: the other hasn't come, or has left it for another. */
function absentPartnerIn(room: Room): string | undefined {
  const marker = readPendingInvitee(room);
  if (marker?.creator !== room.myUserId || !isJoined(room) || room.getJoinedMemberCount() > 1) return undefined;
  return marker.invitee;
}
