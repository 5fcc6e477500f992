import { type MatrixClient, MatrixError } from "matrix-js-sdk";
import {
  directInviterOf,
  directInvitesFrom,
  findJoinedDMWith,
  ownMemberEvent,
} from "../../model/rooms/findDirectChats.ts";
import { isMadeByMeFor, isMadeForMeBy } from "../../model/rooms/pendingInvitee.ts";
import { recordDMInMDirect } from "./changeDirectChats.ts";
import { findOwnChatWith, keepOneChat } from "./duplicateChats.ts";
import { takeEarlierMessagesFromInviter } from "./earlierMessages.ts";

/** Gives the room to open: the accepted one, or the direct chat that the user already has with the inviter. */
export async function acceptInvite(client: MatrixClient, roomId: string): Promise<string> {
  const room = client.getRoom(roomId);
  const invitation = ownMemberEvent(room);
  const partner = directInviterOf(room);
  const existing = partner && findJoinedDMWith(client, partner, roomId);
  // Where both have opened a chat for the other, something may be written in this one too.
  const crossed = room && partner && isMadeForMeBy(room, partner) && existing && isMadeByMeFor(existing, partner);
  if (existing && !crossed) {
    await client.leave(roomId);
    return existing.roomId;
  }
  try {
    await joinRoom(client, roomId);
  } catch (error) {
    // Who invited has left again, to come into the user's own chat.
    const own = partner && (await findOwnChatWith(client, partner));
    if (!own) throw error;
    await clearDeadInvite(client, roomId);
    return own;
  }
  void takeEarlierMessagesFromInviter(client, roomId, invitation);
  if (!partner) return roomId;
  const kept = await keepOneChat(client, partner, roomId).catch((error: unknown) => {
    warnThat("Couldn't look for a duplicate chat:")(error);
    return roomId;
  });
  await recordDMInMDirect(client, kept, partner).catch(warnThat("Failed to update m.direct:"));
  await declineOtherInvites(client, roomId, partner).catch(warnThat("Couldn't decline a second invite:"));
  return kept;
}

/** From `acceptInvite`: the invitation is gone. A 404 without an error code is not the homeserver's. */
export function isNotFoundError(error: unknown): boolean {
  return error instanceof MatrixError && error.httpStatus === 404 && Boolean(error.errcode);
}

export async function clearDeadInvite(client: MatrixClient, roomId: string): Promise<void> {
  await client.leave(roomId).catch(warnThat("Failed to clear dead invite:"));
}

/** The SDK goes on to download the inviter's keys, so it can fail, even with a 404, after the join went through. */
export async function joinRoom(client: MatrixClient, roomId: string): Promise<void> {
  try {
    await client.joinRoom(roomId);
  } catch (error) {
    const { joined_rooms: joined } = await client.getJoinedRooms();
    if (!joined.includes(roomId)) throw error;
  }
}

async function declineOtherInvites(client: MatrixClient, acceptedRoomId: string, partner: string): Promise<void> {
  for (const { roomId } of directInvitesFrom(client, partner)) {
    if (roomId !== acceptedRoomId) await client.leave(roomId);
  }
}

/** For the tidying around an answer, which stands whether or not that works. */
const warnThat = (what: string) => (error: unknown) => console.warn(`[acceptInvite] ${what}`, error);
