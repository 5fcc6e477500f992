import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import type { MessageContent } from "../../../model/messages/content/readContent.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { removeOutboxEntry, saveOutboxEntry } from "../../../model/unsent/outbox.ts";
import { deleteUnsentAttachment } from "../../../model/unsent/unsentAttachments.ts";
import { markFirstMessageSent } from "../../../security/code/backupCode.ts";
import { usePendingUploadsStore } from "../../attachments/pendingUploadsStore.ts";
import { withRepliedId } from "../content/replyContent.ts";
import { queueOf } from "../queue/roomQueues.ts";
import {
  contentOf,
  editTargetOf,
  listKeyOf,
  type OwnMessage,
  ownMessages,
  ownMessagesOf,
  repliedIdOf,
} from "./ownMessages.ts";
import { putInOrder, showLatestEdit, timeThatKeepsPlace, updateOwnMessage } from "./ownRows.ts";

/** The server has answered with the message's ID. */
export function markSent(client: MatrixClient, message: OwnMessage, eventId: string): void {
  const event = client.getRoom(message.row.roomId)?.findEventById(eventId);
  if (event) return markConfirmed(message, event);
  const timestamp = editTargetOf(message) ? message.row.timestamp : timeThatKeepsPlace(message);
  markArrived(message, eventId);
  updateOwnMessage(message, { eventId, sendStatus: "sent", timestamp });
}

/** The sync has brought the server's copy, before or after the answer, or in place of a lost one. */
export function markConfirmed(message: OwnMessage, event: MatrixEvent): void {
  const { row } = message;
  const eventId = event.getId() ?? row.eventId;
  markArrived(message, eventId);
  // A file that went out before a reload has its address only in the server's copy.
  const content = message.file && event.getType() === "m.room.message" ? event.getOriginalContent() : row.content;
  settle(message, { eventId, content, timestamp: event.getTs() });
  // Until now it stood where it was written, perhaps above what the server got before it.
  putInOrder(listKeyOf(message));
}

/**
 * After each sync. One that has more news than it may bring skips some, also own messages: what is missing from a sync
 * that began after the server's answer will be in no later one.
 */
export function settleSkipped(client: MatrixClient): void {
  for (const message of ownMessages.values()) {
    const { sendStatus, roomId, eventId } = message.row;
    if (sendStatus !== "sent") continue;
    message.missedSyncs = (message.missedSyncs ?? 0) + 1;
    if (message.missedSyncs < 2) continue;
    client.getRoom(roomId)?.removePendingEvent(eventId);
    settle(message, {});
  }
}

function settle(message: OwnMessage, updates: Partial<TimelineEvent>): void {
  const { txnId, row } = message;
  updateOwnMessage(message, { ...updates, sendStatus: undefined });
  ownMessages.delete(txnId);
  queueOf(row.roomId).remove(txnId);

  const targetId = editTargetOf(message);
  // The chat is about to show this edit, although a later one may be waiting.
  if (targetId) queueMicrotask(() => showLatestEdit(row.roomId, targetId));
}

function markArrived(message: OwnMessage, eventId: string): void {
  const { txnId, row, file } = message;
  if (row.eventId === eventId) return;
  // Before its own entry goes, so that a reload at any moment finds one of the two.
  changeRepliesTo(message, (content) => withRepliedId(content, txnId, eventId));
  removeDeviceCopy(message);
  if (!file) return markFirstMessageSent(row.sender);
  const uploads = usePendingUploadsStore.getState();
  uploads.addEventIdMapping(txnId, eventId);
  if (!file.uploaded) uploads.markComplete(txnId);
}

/** Answers that wait for this message, which has no ID yet. */
export function changeRepliesTo({ txnId, row }: OwnMessage, change: (content: MessageContent) => MessageContent): void {
  for (const reply of ownMessagesOf(row.roomId)) {
    if (repliedIdOf(reply) !== txnId || reply.row.sendStatus === "sent") continue;
    const content = change(contentOf(reply));
    saveOutboxEntry(row.sender, reply.txnId, { roomId: row.roomId, content });
    updateOwnMessage(reply, { content });
  }
}

export function removeDeviceCopy({ txnId, row, file }: OwnMessage): void {
  if (file) void deleteUnsentAttachment(row.sender, txnId);
  else removeOutboxEntry(row.sender, txnId);
}
