import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { editTargetOf, type OwnMessage, ownMessages } from "../../media/sending/own/ownMessages.ts";
import { queueFile, queueText } from "../../media/sending/own/queueOwnMessage.ts";
import { withdrawOwnMessage } from "../../media/sending/own/withdrawOwnMessage.ts";
import { continuationOf } from "../../model/rooms/deadEnd.ts";
import { findJoinedDMWith } from "../../model/rooms/findDirectChats.ts";
import { isDirectChat } from "../../model/rooms/isDirectChat.ts";
import { readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";

/**
 * What waited here without a line, for a chat that goes on elsewhere meanwhile, goes out there: the chat was replaced, or
 * another device has left it because its partner came into another one. From an encrypted chat it doesn't go into one in
 * clear.
 */
export function moveStrandedMessages(client: MatrixClient): void {
  for (const message of ownMessages.values()) {
    if (message.row.sendStatus === "sent" || editTargetOf(message)) continue;
    const room = client.getRoom(message.row.roomId);
    const chat = room && chatInPlaceOf(client, room);
    if (!chat || (room.hasEncryptionStateEvent() && !chat.hasEncryptionStateEvent())) continue;
    sendIn(client, chat.roomId, message);
    withdrawOwnMessage(client, message);
  }
}

function chatInPlaceOf(client: MatrixClient, room: Room): Room | undefined {
  if (room.getMyMembership() !== KnownMembership.Leave) {
    const next = continuationOf(room);
    // What was meant for one person isn't for whoever else was brought into the new chat.
    return next && isDirectChat(room) && next.getInvitedAndJoinedMemberCount() > 2 ? undefined : next;
  }
  const marker = readPendingInvitee(room);
  return marker?.creator === room.myUserId ? findJoinedDMWith(client, marker.invitee) : undefined;
}

function sendIn(client: MatrixClient, roomId: string, { row, file }: OwnMessage): void {
  const { "m.relates_to": _relation, ...content } = row.content;
  if (file) queueFile(client, { ...file.attachment, roomId, threadId: undefined });
  else queueText(client, roomId, content);
}
