import { KnownMembership, type MatrixClient, type Room } from "matrix-js-sdk";
import { editTargetOf, type OwnMessage, ownMessages } from "../../media/sending/own/ownMessages.ts";
import { queueFile, queueText } from "../../media/sending/own/queueOwnMessage.ts";
import { withdrawOwnMessage } from "../../media/sending/own/withdrawOwnMessage.ts";
import { findJoinedDMWith } from "../../model/rooms/findDirectChats.ts";
import { readPendingInvitee } from "../../model/rooms/pendingInvitee.ts";

/**
 * What waited here without a line, for a chat that another device has left meanwhile because its partner came into another
 * one, goes out there. Into one in clear it doesn't.
 */
export function moveStrandedMessages(client: MatrixClient): void {
  for (const message of ownMessages.values()) {
    if (message.row.sendStatus === "sent" || editTargetOf(message)) continue;
    const chat = chatInPlaceOf(client, client.getRoom(message.row.roomId));
    if (!chat?.hasEncryptionStateEvent()) continue;
    sendIn(client, chat.roomId, message);
    withdrawOwnMessage(client, message);
  }
}

function chatInPlaceOf(client: MatrixClient, room: Room | null): Room | undefined {
  if (room?.getMyMembership() !== KnownMembership.Leave) return undefined;
  const marker = readPendingInvitee(room);
  return marker?.creator === room.myUserId ? findJoinedDMWith(client, marker.invitee) : undefined;
}

function sendIn(client: MatrixClient, roomId: string, { row, file }: OwnMessage): void {
  const { "m.relates_to": _relation, ...content } = row.content;
  if (file) queueFile(client, { ...file.attachment, roomId, threadId: undefined });
  else queueText(client, roomId, content);
}
