import { KnownMembership, type MatrixClient, MatrixError } from "matrix-js-sdk";
import { isRefusal } from "../../app/client/sending/isRefusal.ts";
import { predecessorOf } from "../../model/rooms/deadEnd.ts";
import {
  directInviterOf,
  directInvitesFrom,
  findJoinedDMWith,
  ownMemberEvent,
} from "../../model/rooms/findDirectChats.ts";
import { isMadeByMeFor, isMadeForMeBy } from "../../model/rooms/pendingInvitee.ts";
import { recordDMInMDirect } from "./changeDirectChats.ts";
import { findOwnChatWith, isUsed, keepOneChat } from "./duplicateChats.ts";
import { takeEarlierMessagesFromInviter } from "./earlierMessages.ts";

/**
 * Gives the room to open: the accepted one, or the direct chat that the user already has with the inviter. Where there may
 * be no invitation, a server that knows the room leads there.
 */
export async function acceptInvite(client: MatrixClient, roomId: string, viaServer?: string): Promise<string> {
  const room = client.getRoom(roomId);
  const invitation = ownMemberEvent(room);
  const partner = directInviterOf(room);
  const existing = partner ? findJoinedDMWith(client, partner, roomId) : undefined;
  // Where both have opened a chat for the other, they may come into both at the same moment.
  const crossed = room && partner && isMadeForMeBy(room, partner) && existing && isMadeByMeFor(existing, partner);
  const shared = crossed ? undefined : existing;
  try {
    await joinRoom(client, roomId, viaServer);
  } catch (error) {
    // Who invited has left again, to go on in the other chat, or to come into the user's own.
    const known = isRefusal(error) ? shared?.roomId : undefined;
    const other = known ?? (partner && (await findOwnChatWith(client, partner)));
    if (!other) throw error;
    await clearDeadInvite(client, roomId);
    return other;
  }
  const isForTwo = partner !== undefined && (await isOnlyWith(client, roomId, partner));
  // A second chat is kept only for what is said in it, or in the one that it replaced. Nobody can see that from outside.
  if (isForTwo && shared && !(room && predecessorOf(room)) && !(await isUsed(client, roomId).catch(() => true))) {
    await client.leave(roomId);
    return shared.roomId;
  }
  void takeEarlierMessagesFromInviter(client, roomId, invitation);
  if (!isForTwo) return roomId;
  const kept = shared
    ? roomId
    : await keepOneChat(client, partner, roomId).catch((error: unknown) => {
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
export async function joinRoom(client: MatrixClient, roomId: string, viaServer?: string): Promise<void> {
  try {
    await client.joinRoom(roomId, viaServer ? { viaServers: [viaServer] } : {});
  } catch (error) {
    const { joined_rooms: joined } = await client.getJoinedRooms();
    if (!joined.includes(roomId)) throw error;
  }
}

/**
 * Other apps call a chat of several people direct as well, and who invited may have left it to others. What waits for one
 * person isn't for those; without an answer nobody can tell.
 */
export async function isOnlyWith(client: MatrixClient, roomId: string, userId: string): Promise<boolean> {
  const isOneOfTwo = (member: string | undefined) => member === userId || member === client.getUserId();
  try {
    const { chunk } = await client.members(roomId, undefined, KnownMembership.Leave);
    return (chunk ?? []).every(({ state_key: member }) => isOneOfTwo(member));
  } catch (error) {
    warnThat("Couldn't look for others in the chat:")(error);
    return false;
  }
}

async function declineOtherInvites(client: MatrixClient, acceptedRoomId: string, partner: string): Promise<void> {
  for (const { roomId } of directInvitesFrom(client, partner)) {
    if (roomId !== acceptedRoomId) await client.leave(roomId);
  }
}

/** For the tidying around an answer, which stands whether or not that works. */
const warnThat = (what: string) => (error: unknown) => console.warn(`[acceptInvite] ${what}`, error);
