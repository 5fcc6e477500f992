import { EventType, JoinRule, KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { oneAfterAnother } from "../../app/waiting/oneAfterAnother.ts";
import { moveDrafts, roomsWithDrafts } from "../../media/composer/moveDrafts.ts";
import { ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { isDeadEnd } from "../../model/rooms/deadEnd.ts";
import { askMembershipOf, findJoinedDMWith, isJoined, isPrivateWith } from "../../model/rooms/findDirectChats.ts";
import { useInvitesStore } from "../../model/rooms/invitesStore.ts";
import { openChatRoomIds } from "../../model/rooms/openChatRoomIds.ts";
import { isMadeByMeFor, readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";
import { removeFromMDirect } from "./changeDirectChats.ts";
import { carryOver, fetchWords, findUnheardWords } from "./unheardWords.ts";

/*
 * Somebody for whom the user has opened a chat may come into another one. The user's own is left then, but only when
 * nobody can miss a word by it: the other isn't in it and can't come in any more, what was written there is sent on, and
 * what is half written waits in the other chat.
 * Words go on in an encrypted chat only: whoever runs the server can invite the user into another kind.
 */

const inTurn = oneAfterAnother();

/** The chat to go on in, once the user has joined the one that somebody made for them. */
export async function keepOneChat(client: MatrixClient, userId: string, joinedRoomId: string): Promise<string> {
  for (const { roomId } of ownChatsFor(client, userId)) await leaveDeserted(client, userId, roomId, joinedRoomId);
  const own = await findOwnChatWith(client, userId);
  if (!own) return joinedRoomId;
  // Both have come into the other's chat, and stay in both. Each finds the same one without asking the other.
  const both = [joinedRoomId, own].toSorted();
  const encrypted = both.filter((roomId) => isEncrypted(client, roomId));
  const shared = encrypted.length > 0 ? encrypted : both;
  for (const roomId of shared) if (await isUsed(client, roomId)) return roomId;
  return shared[0] ?? joinedRoomId;
}

/** One that the user has opened for somebody, and that they have come into. */
export async function findOwnChatWith(client: MatrixClient, userId: string): Promise<string | undefined> {
  for (const { roomId } of ownChatsFor(client, userId)) if (await isIn(client, roomId, userId)) return roomId;
  return undefined;
}

const ownChatsFor = (client: MatrixClient, userId: string): Room[] =>
  client
    .getRooms()
    .filter((room) => isJoined(room) && !isDeadEnd(room) && isMadeByMeFor(room, userId) && isPrivateWith(room, userId));

/**
 * Leaves the chats that the user opened for somebody who then came into another one. Answers whether there is one left that
 * may go soon.
 */
export async function tidyDuplicateDMs(client: MatrixClient): Promise<boolean> {
  let again = false;
  for (const room of client.getRooms()) {
    const marker = readPendingInvitee(room);
    const isWaiting = isJoined(room) && (isClosed(room) || room.getJoinedMemberCount() <= 1);
    if (marker?.creator !== room.myUserId || !isWaiting) continue;
    const other = findJoinedDMWith(client, marker.invitee, room.roomId);
    if (other || isClosed(room)) {
      const settled = await leaveDeserted(client, marker.invitee, room.roomId, other?.roomId);
      again ||= !settled;
    }
  }
  return again;
}

/** Answers whether all is done that can be. Never fails: what stays behind for now does no harm. */
async function leaveDeserted(client: MatrixClient, userId: string, roomId: string, otherId?: string): Promise<boolean> {
  // What the user does there on this device could get lost. What the server has is among the words below.
  const isBusy = () =>
    openChatRoomIds.has(roomId) || ownMessagesOf(roomId).some(({ row }) => row.sendStatus !== "sent");
  const setJoinRule = (rule: JoinRule) =>
    client.sendStateEvent(roomId, EventType.RoomJoinRules, { join_rule: rule }, "");
  /** What is to be sent on before the user can go, or nothing when they have to stay. */
  const findWords = async () => {
    const room = client.getRoom(roomId);
    // Whoever else was asked in would find nobody there, and what was written for them isn't for the other.
    if ((room && !isPrivateWith(room, userId)) || (await isIn(client, roomId, userId))) return undefined;
    const words = await findUnheardWords(client, roomId, userId);
    return (words?.length || roomsWithDrafts().has(roomId)) && !isEncrypted(client, otherId) ? undefined : words;
  };

  return await inTurn(roomId, async () => {
    try {
      let closed = isClosed(client.getRoom(roomId));
      if (!isBusy() && (await findWords())) {
        // They may be coming in right now, and would write to nobody.
        if (!closed) await setJoinRule(JoinRule.Private);
        closed = true;
        const words = await findWords();
        if (words && otherId) await carryOver(client, words, otherId);
        if (words && otherId && !isBusy()) await moveDrafts(roomId, otherId);
        // A second recording finds no place there.
        if (words && !isBusy() && !roomsWithDrafts().has(roomId)) {
          await leaveOwnChat(client, userId, roomId);
          return true;
        }
      }
      if (closed) await setJoinRule(JoinRule.Invite);
      return !isBusy();
    } catch (error) {
      console.warn("[oneDirectChat] Couldn't leave the duplicate chat:", error);
      return false;
    }
  });
}

async function leaveOwnChat(client: MatrixClient, userId: string, roomId: string): Promise<void> {
  await client.leave(roomId);
  const { outgoingInvites, removeOutgoingInvite } = useInvitesStore.getState();
  if (outgoingInvites[userId]?.roomId === roomId) removeOutgoingInvite(userId);
  await removeFromMDirect(client, userId, [roomId]);
}

const isClosed = (room: Room | null): boolean => room?.getJoinRule() === JoinRule.Private;

const isEncrypted = (client: MatrixClient, roomId?: string): boolean =>
  client.getRoom(roomId)?.hasEncryptionStateEvent() ?? false;

async function isIn(client: MatrixClient, roomId: string, userId: string): Promise<boolean> {
  return (await askMembershipOf(client, roomId, userId)) === KnownMembership.Join;
}

/** Somebody has written there, or the user is about to. */
export async function isUsed(client: MatrixClient, roomId: string): Promise<boolean> {
  return (await fetchWords(client, roomId)).length > 0 || ownMessagesOf(roomId).length > 0;
}
