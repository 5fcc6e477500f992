import { EventType, KnownMembership, type MatrixClient, Preset, type Room } from "matrix-js-sdk";
import { withRateLimitRetry } from "../../app/client/rateLimit.ts";
import { hasSynced, waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { isDeadEnd } from "../../model/rooms/deadEnd.ts";
import { directRoomsWith } from "../../model/rooms/directChats.ts";
import { ENCRYPTION_STATE } from "../../model/rooms/encryptionState.ts";
import {
  directInvitesFrom,
  findDMCreatedForMeBy,
  isExpectedIn,
  isInvited,
  isJoined,
  isMadeByAnother,
} from "../../model/rooms/findDirectChats.ts";
import { useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { isMadeByMeFor, PENDING_INVITEE_KEY } from "../../model/rooms/pendingInvitee.ts";
import { acceptInvite, clearDeadInvite, isNotFoundError, isOnlyWith } from "./acceptInvite.ts";
import { pickChat } from "./chatWith.ts";

interface WantedChat {
  client: MatrixClient;
  userId: string;
  displayName?: string;
  avatarUrl?: string;
}

const inTurn = oneAfterAnother();

/** The one direct chat with somebody: found, taken up again, or made. */
export function createDMRoom(wanted: WantedChat): Promise<{ roomId: string; wasExisting: boolean }> {
  return inTurn(wanted.userId, async () => {
    const knowsAllRooms = hasSynced(wanted.client);
    let existing = await findChat(wanted);
    if (!existing && !knowsAllRooms) {
      await waitForInitialSync(wanted.client);
      existing = await findChat(wanted);
    }
    return { roomId: existing ?? (await makeChat(wanted)), wasExisting: Boolean(existing) };
  });
}

async function findChat(wanted: WantedChat): Promise<string | undefined> {
  const { client, userId } = wanted;
  const listed = directRoomsWith(client, userId).flatMap((roomId) => client.getRoom(roomId) ?? []);
  const listedChat = await takeUpOneOf(listed, wanted);
  if (listedChat) return listedChat;

  for (const invitation of directInvitesFrom(client, userId)) {
    // Nothing in a chat says that it is in clear: only who accepts the invitation themselves goes there.
    if (!invitation.hasEncryptionStateEvent()) continue;
    const roomId = await takeUpInvitation(client, invitation.roomId);
    if (roomId && (await isOnlyWith(client, roomId, userId))) return roomId;
  }

  const madeForThem = client.getRooms().filter((room) => isMadeByMeFor(room, userId));
  return (
    findDMCreatedForMeBy(client, userId)?.roomId ??
    (await takeUpOneOf(madeForThem, wanted)) ??
    client.getRooms().find((room) => isUnlistedChatWith(room, userId))?.roomId ??
    justMadeChat(wanted)
  );
}

/** Nothing when whoever invited has left again, so that nobody can come in. */
async function takeUpInvitation(client: MatrixClient, roomId: string): Promise<string | undefined> {
  try {
    return await acceptInvite(client, roomId);
  } catch (error) {
    if (!isNotFoundError(error)) throw error;
    await clearDeadInvite(client, roomId);
    return undefined;
  }
}

/** First a room that the other is in or invited to, then one that invites the user, then one that the other has left. */
async function takeUpOneOf(rooms: Room[], wanted: WantedChat): Promise<string | undefined> {
  const { client, userId } = wanted;
  const joined = rooms.filter(isJoined);
  const unclear = joined.filter((room) => !room.getMember(userId));
  await Promise.allSettled(unclear.map((room) => room.loadMembersIfNeeded()));
  const chat = pickChat(client, joined, userId);
  if (chat && isExpectedIn(chat, userId)) return chat.roomId;
  const inviting = rooms.find(isInvited);
  if (inviting || !chat) return inviting?.roomId;
  await withRateLimitRetry(() => client.invite(chat.roomId, userId));
  noteOutgoingInvite(wanted, chat.roomId);
  return chat.roomId;
}

/**
 * A direct chat by its own word, which anybody can write into a room: one of the two must have made it, and encrypted. The
 * counts are the server's: the members at hand may be only some of them.
 */
function isUnlistedChatWith(room: Room, userId: string): boolean {
  if (!isJoined(room) || isDeadEnd(room) || !room.getMember(userId)) return false;
  if (isMadeByAnother(room, userId) || !room.hasEncryptionStateEvent()) return false;
  if (room.getMembers().length > 2 || room.getInvitedAndJoinedMemberCount() > 2) return false;
  return room.currentState.getStateEvents(EventType.RoomCreate, "")?.getContent().is_direct === true;
}

/** A new room is the client's only with the next sync. */
function justMadeChat({ client, userId }: WantedChat): string | undefined {
  const roomId = useInvitesStore.getState().outgoingInvites[userId]?.roomId;
  return roomId && !client.getRoom(roomId) ? roomId : undefined;
}

async function makeChat(wanted: WantedChat): Promise<string> {
  const { client, userId } = wanted;
  noteOutgoingInvite(wanted, `pending-${userId}-${Date.now()}`);
  try {
    const { room_id: roomId } = await withRateLimitRetry(() =>
      client.createRoom({
        invite: [userId],
        is_direct: true,
        preset: Preset.TrustedPrivateChat,
        initial_state: [ENCRYPTION_STATE],
        creation_content: { [PENDING_INVITEE_KEY]: userId },
      }),
    );
    // An agent can be in before the server has answered here; then nothing would take the entry out again.
    if (client.getRoom(roomId)?.hasMembershipState(userId, KnownMembership.Join)) forgetOutgoingInvite(userId);
    else noteOutgoingInvite(wanted, roomId);
    return roomId;
  } catch (error) {
    forgetOutgoingInvite(userId);
    throw error;
  }
}

function noteOutgoingInvite({ userId, displayName, avatarUrl }: WantedChat, roomId: string): void {
  const invite = { userId, roomId, displayName, avatarUrl, timestamp: Date.now() };
  useInvitesStore.getState().addOutgoingInvite(userId, invite);
}

function forgetOutgoingInvite(userId: string): void {
  useInvitesStore.getState().removeOutgoingInvite(userId);
}
