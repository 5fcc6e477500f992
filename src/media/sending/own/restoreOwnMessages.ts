/*
 * Rebuilds own messages from the outbox and the saved attachments, merges them by transaction ID,
 * shows and queues them, and then settles those that the client already knows to have arrived.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { findRemoteIdForTxn } from "../../../app/client/events/eventLookups.ts";
import { compareTransactionIds, timeOfTransactionId } from "../../../app/client/sending/compareTransactionIds.ts";
import { touchRoom } from "../../../model/rooms/touchedRooms.ts";
import { readOutbox } from "../../../model/unsent/outbox.ts";
import { listUnsentAttachments } from "../../../model/unsent/unsentAttachments.ts";
import { newOwnMessage, ownMessages } from "./ownMessages.ts";
import { showOwnMessage } from "./ownRows.ts";
import { fileMessage, queueOwnMessage } from "./queueOwnMessage.ts";
import { markSent } from "./settleOwnMessage.ts";

/** Puts what earlier pages left unsent back on the screen and at the front of the queues, under its old transaction IDs. */
export async function restoreOwnMessages(client: MatrixClient): Promise<void> {
  const sender = client.getSafeUserId();
  const attachments = await listUnsentAttachments(sender);
  // The user may have signed out or switched accounts during the read.
  if (getClient() !== client) return;

  // The outbox also holds what was queued on this page, even during the wait above; a second
  // `OwnMessage` under the same ID would replace the live one.
  const texts = [...readOutbox(sender)]
    .filter(([txnId]) => !ownMessages.has(txnId))
    .map(([txnId, entry]) => newOwnMessage(txnId, { ...entry, sender, timestamp: timeOfTransactionId(txnId) }));
  const files = attachments.filter(({ txnId }) => !ownMessages.has(txnId)).map((saved) => fileMessage(saved, "saved"));
  const messages = [...texts, ...files].toSorted((one, other) => compareTransactionIds(one.txnId, other.txnId));

  for (const message of messages) showOwnMessage(message);
  // Each one goes to the front, so the last written is added first: C, B, A leaves A, B, C.
  for (const message of messages.toReversed()) queueOwnMessage(client, message, "earlier");
  for (const { row } of messages) touchRoom(row.roomId);
  // Only once all are in `ownMessages`: `markSent` looks there for waiting replies that need the
  // new ID.
  for (const message of messages) {
    const eventId = findRemoteIdForTxn(client, message.row.roomId, message.txnId);
    if (eventId) markSent(client, message, eventId);
  }
}
