/*
 * Turns what the user has written or attached into an `OwnMessage` and gives it to its room's
 * queue. Texts and files are built differently but meet in `queueOwnMessage`, which registers the
 * message in the shared `ownMessages` map, shows it, and adds an entry whose `send` runs
 * `sendOwnMessage`. The map comes first, because showing an edit looks it up there.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { hearsNews } from "../../../app/client/hearsNews.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { BATCH_CONTENT_KEY } from "../../../model/unsent/batch.ts";
import { saveOutboxEntry } from "../../../model/unsent/outbox.ts";
import type { UnsentAttachment } from "../../../model/unsent/unsentAttachments.ts";
import { attachmentContent } from "../../attachments/attachmentContent.ts";
import { prepareAttachment } from "../../attachments/outgoingFile.ts";
import { queueOf } from "../queue/roomQueues.ts";
import { newOwnMessage, type OwnMessage, ownMessages, repliedIdOf } from "./ownMessages.ts";
import { showOwnMessage, updateOwnMessage } from "./ownRows.ts";
import { sendOwnMessage } from "./sendOwnMessage.ts";

/**
 * Keeps a text or an edit on the device, shows it, and gives it the last place in its room's queue. An edit that was
 * written in a thread comes with that thread's ID. Answers with the transaction ID.
 */
export function queueText(
  client: MatrixClient,
  roomId: string,
  content: Record<string, unknown>,
  threadId?: string,
): string {
  const txnId = client.makeTxnId();
  const sender = client.getSafeUserId();
  // Saved before it is shown or queued, so that a reload can restore it from the outbox.
  saveOutboxEntry(sender, txnId, { roomId, content, threadId });
  queueOwnMessage(client, newOwnMessage(txnId, { roomId, sender, content, threadId, timestamp: Date.now() }));
  return txnId;
}

/** The same for a file. */
export function queueFile(
  client: MatrixClient,
  file: Omit<UnsentAttachment, "txnId" | "userId" | "timestamp">,
): string {
  const attachment = { ...file, txnId: client.makeTxnId(), userId: client.getSafeUserId(), timestamp: Date.now() };
  queueOwnMessage(client, fileMessage(attachment, "new"));
  return attachment.txnId;
}

/** Its row has no measurements at first: finding a video's poster can take seconds. */
export function fileMessage(attachment: UnsentAttachment, origin: "new" | "saved"): OwnMessage {
  const { txnId, roomId, userId: sender, timestamp } = attachment;
  const content = { ...attachmentContent(attachment), url: `pending:${txnId}` };
  const file = prepareAttachment(attachment, origin);
  const message: OwnMessage = { ...newOwnMessage(txnId, { roomId, sender, content, timestamp }), file };
  void file.measured.then((measurements) => {
    // Measuring may end after the message was settled or dropped. Then the map no longer holds
    // this object, and its row is left alone.
    if (!measurements.dimensions || ownMessages.get(txnId) !== message) return;
    updateOwnMessage(message, { content: { ...content, ...attachmentContent(attachment, measurements) } });
  });
  return message;
}

export function queueOwnMessage(client: MatrixClient, message: OwnMessage, as?: "failed" | "earlier"): void {
  ownMessages.set(message.txnId, message);
  // Set before the row is shown, because `editedContentOf` reads it for an edit's `unsent` mark.
  // The tries read it too: after a wait, they ask the server about a deleted target or a replaced
  // chat.
  message.hadToWait = as !== undefined || !hearsNews(client);
  showOwnMessage(message);
  queueOf(message.row.roomId).add(
    {
      txnId: message.txnId,
      send: (turn) => sendOwnMessage(client, message, turn),
      belongsAfter: (txnId) => repliedIdOf(message) === txnId || areOneBatch(message, ownMessages.get(txnId)),
    },
    as,
  );
}

/**
 * Two messages without a mark are no batch, although both IDs would be undefined. `other` is
 * missing for queue entries that are no own message, such as a resumed withdrawal.
 */
function areOneBatch(one: OwnMessage, other: OwnMessage | undefined): boolean {
  const [mark, otherMark] = [one, other].map((message) => message?.row.content[BATCH_CONTENT_KEY]);
  return isRecord(mark) && isRecord(otherMark) && mark.id === otherMark.id;
}
