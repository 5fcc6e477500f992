import { type MatrixClient, MatrixError } from "matrix-js-sdk";
import {
  directInviterOf,
  directInvitesFrom,
  findJoinedDMWith,
  ownMemberEvent,
} from "../../model/rooms/findDirectChats.ts";
import { recordDMInMDirect } from "./changeDirectChats.ts";
import { findCrossedChat, isIn, keepOneOfCrossed } from "./crossedChats.ts";
import { dropDuplicateDMs } from "./duplicateChats.ts";
import { takeEarlierMessagesFromInviter } from "./earlierMessages.ts";

/** Gives the room to open: the accepted one, or the direct chat that the user already has with the inviter. */
export async function acceptInvite(client: MatrixClient, roomId: string): Promise<string> {
  const room = client.getRoom(roomId);
  const invitation = ownMemberEvent(room);
  const partner = directInviterOf(room);
  const crossed = room && partner ? findCrossedChat(client, room, partner) : undefined;
  const existing = partner && findJoinedDMWith(client, partner, roomId);
  if (existing && existing !== crossed) {
    await client.leave(roomId);
    return existing.roomId;
  }
  try {
    await joinRoom(client, roomId);
  } catch (error) {
    // Who invited has left again, to come into the user's own chat.
    if (!partner || !crossed || !(await isIn(client, crossed.roomId, partner))) throw error;
    await clearDeadInvite(client, roomId);
    return crossed.roomId;
  }
  void takeEarlierMessagesFromInviter(client, roomId, invitation);
  if (!partner) return roomId;
  const kept = crossed ? await keepOneOfCrossed(client, partner, roomId, crossed.roomId) : roomId;
  await recordDMInMDirect(client, kept, partner).catch(warnThat("Failed to update m.direct:"));
  if (!crossed) await dropDuplicateDMs(client, partner, roomId);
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
