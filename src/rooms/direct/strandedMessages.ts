import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { moveDrafts, roomsWithDrafts } from "../../media/composer/moveDrafts.ts";
import { isUnsentMessage, type OwnMessage, ownMessages, ownMessagesOf } from "../../media/sending/own/ownMessages.ts";
import { queueFile, queueText } from "../../media/sending/own/queueOwnMessage.ts";
import { withdrawOwnMessage } from "../../media/sending/own/withdrawOwnMessage.ts";
import { continuationOf, isDeadEnd } from "../../model/rooms/deadEnd.ts";
import { findJoinedDMWith, isJoined, isPrivateWith } from "../../model/rooms/findDirectChats.ts";
import { isDirectChat } from "../../model/rooms/isDirectChat.ts";
import { openChatRoomIds } from "../../model/rooms/openChatRoomIds.ts";
import { namedPartnerOf } from "../../model/rooms/partnerOf.ts";
import { readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";
import { touchRoom } from "../../model/rooms/touchedRooms.ts";
import { isSilentTwin, leadingTwinOf } from "./silentTwins.ts";

/**
 * What waited here without a line, for a chat that goes on elsewhere meanwhile, goes out there: the chat was replaced, or
 * another device has left it because its partner came into another one. What is half written goes on there.
 */
export function moveStrandedMessages(client: MatrixClient): void {
  for (const message of ownMessages.values()) {
    if (!isUnsentMessage(message)) continue;
    const room = client.getRoom(message.row.roomId);
    const chat = room && chatInPlaceOf(client, room);
    if (!chat) continue;
    sendIn(client, chat.roomId, message);
    withdrawOwnMessage(client, message);
    touchRoom(room.roomId);
  }
  for (const roomId of roomsWithDrafts()) {
    const room = client.getRoom(roomId);
    if (!room || (isJoined(room) && !isDeadEnd(room) && openChatRoomIds.has(roomId))) continue;
    const chat = chatInPlaceOf(client, room);
    if (chat) void moveDrafts(roomId, chat.roomId).then(() => touchRoom(roomId));
  }
}

/** Whether words, files or a recording of the user wait in a chat, sent off or half written. */
export const holdsUnsent = (roomId: string): boolean =>
  ownMessagesOf(roomId).some(isUnsentMessage) || roomsWithDrafts().has(roomId);

/** Where a replaced chat goes on, if what waits in its boxes goes there only when the user says so. */
export function chatHoldingBackDrafts(roomId: string): Room | undefined {
  const room = getClient()?.getRoom(roomId);
  const next = room && continuationOf(room);
  return next && !chatInPlaceOf(room.client, room) && roomsWithDrafts().has(roomId) ? next : undefined;
}

function chatInPlaceOf(client: MatrixClient, room: Room): Room | undefined {
  const chat = otherChatOf(client, room);
  // Into one in clear goes only what was written for one in clear. Of a chat that was left, the client may not know.
  const isInClear = isJoined(room) && !room.hasEncryptionStateEvent();
  return isInClear || chat?.hasEncryptionStateEvent() ? chat : undefined;
}

function otherChatOf(client: MatrixClient, room: Room): Room | undefined {
  // The list doesn't show it any more.
  if (isSilentTwin(client, room)) return leadingTwinOf(client, room);
  if (room.getMyMembership() !== KnownMembership.Leave) {
    const next = continuationOf(room);
    // What was meant for one person isn't for whoever else was brought into the new chat.
    return next && isDirectChat(room) && !isOnlyFor(next, namedPartnerOf(room)) ? undefined : next;
  }
  const marker = readPendingInvitee(room);
  return marker?.creator === room.myUserId ? findJoinedDMWith(client, marker.invitee) : undefined;
}

function isOnlyFor(room: Room, userId?: string): boolean {
  return userId ? isPrivateWith(room, userId) : room.getInvitedAndJoinedMemberCount() <= 2;
}

function sendIn(client: MatrixClient, roomId: string, { row, file }: OwnMessage): void {
  const { "m.relates_to": _relation, ...content } = row.content;
  if (file) queueFile(client, { ...file.attachment, roomId, threadId: undefined });
  else queueText(client, roomId, content);
}
