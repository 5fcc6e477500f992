import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { findJoinedDMWith, isJoined } from "../../model/rooms/findDirectChats.ts";
import { useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";
import { pickPreviewEvent } from "../list/previews/pickPreviewEvent.ts";
import { removeFromMDirect } from "./changeDirectChats.ts";

/**
 * Takes back the chats that the user opened for somebody who then came into another one. Never fails. What the user has
 * written in one of them nobody else will see: that chat stays with them, and from then on shows in the list.
 */
export async function dropDuplicateDMs(client: MatrixClient, userId: string, keptRoomId: string): Promise<void> {
  const rooms = client.getRooms().filter((room) => room.roomId !== keptRoomId && awaitedIn(room) === userId);
  const duplicates = rooms.map(({ roomId }) => roomId);
  if (duplicates.length === 0) return;
  for (const room of rooms) {
    await client.kick(room.roomId, userId).catch(warnThat("Couldn't withdraw the invite:"));
    if (!hasWords(room)) await client.leave(room.roomId).catch(warnThat("Couldn't leave the duplicate chat:"));
  }
  const { outgoingInvites, removeOutgoingInvite } = useInvitesStore.getState();
  if (duplicates.includes(outgoingInvites[userId]?.roomId ?? "")) removeOutgoingInvite(userId);
  await removeFromMDirect(client, userId, duplicates).catch(warnThat("Couldn't update m.direct:"));
}

export async function tidyDuplicateDMs(client: MatrixClient): Promise<void> {
  for (const userId of new Set(client.getRooms().flatMap((room) => awaitedIn(room) ?? []))) {
    const kept = findJoinedDMWith(client, userId);
    if (kept) await dropDuplicateDMs(client, userId, kept.roomId);
  }
}

/** For whom the user waits, alone, in a direct chat of their own making. */
function awaitedIn(room: Room): string | undefined {
  const marker = readPendingInvitee(room);
  if (marker?.creator !== room.myUserId || !isJoined(room) || room.getJoinedMemberCount() > 1) return undefined;
  return room.hasMembershipState(marker.invitee, KnownMembership.Invite) ? marker.invitee : undefined;
}

const hasWords = (room: Room): boolean =>
  ownMessagesOf(room.roomId).length > 0 || pickPreviewEvent(room.getLiveTimeline().getEvents()) !== undefined;

/** What stays behind does no harm: the chat that counts is the other one. */
const warnThat = (what: string) => (error: unknown) => console.warn(`[oneDirectChat] ${what}`, error);
