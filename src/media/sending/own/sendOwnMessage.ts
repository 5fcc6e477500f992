/*
 * Carries one queued message through a single try: look for an earlier arrival, upload the file,
 * check an edit's target, invite the partner back, deliver, and mark the row as sent or failed.
 * What a try achieves stays on the message, so the next one builds on it. The turn's signal is
 * checked after waits, because the message can be settled or dropped meanwhile, and its row must
 * then stay as it is.
 */
import { type MatrixClient, MatrixError } from "matrix-js-sdk";
import { findOnServer, isOldTransaction } from "../../../app/client/sending/findOnServer.ts";
import { FileGoneError, isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { cancelIfPossible, deliver, messageSend, pendingEventOf } from "../../../app/client/sending/pendingEvents.ts";
import { whileLineHolds } from "../../../app/client/sending/whileLineHolds.ts";
import { reportClientError } from "../../../app/errors/clientErrorReports.ts";
import { haptics } from "../../../app/native/haptics.ts";
import { readOutbox } from "../../../model/unsent/outbox.ts";
import { usePendingUploadsStore } from "../../attachments/pendingUploadsStore.ts";
import { uploadAttachment } from "../../attachments/uploadAttachment.ts";
import { inviteBack, NobodyThereError } from "../inviteBack.ts";
import type { Turn } from "../queue/RoomQueue.ts";
import { contentToSend } from "./contentToSend.ts";
import { editTargetOf, type OwnMessage } from "./ownMessages.ts";
import { timeThatKeepsPlace, updateOwnMessage } from "./ownRows.ts";
import { returnLateEdit } from "./returnLateEdit.ts";
import { markSent } from "./settleOwnMessage.ts";

/** One try, shown in the message's row. It ends quietly once the message is deleted or known to have arrived. */
export async function sendOwnMessage(client: MatrixClient, message: OwnMessage, turn: Turn): Promise<void> {
  const { txnId, file } = message;
  // The status from before this try; the catch block needs it to tell a first failure from a
  // repeated one.
  const { roomId, sendStatus } = message.row;
  try {
    // The server may have forgotten by now that it has this one, and would take it a second time.
    if (isOldTransaction(txnId)) {
      const arrivedAs = await findOnServer(client, roomId, txnId);
      turn.signal.throwIfAborted();
      if (arrivedAs) {
        // The client's own pending copy would otherwise remain beside the one that arrived.
        cancelIfPossible(client, pendingEventOf(client, roomId, txnId));
        return markSent(client, message, arrivedAs);
      }
    }
    // `uploaded` outlives a failed try, so a file whose delivery failed isn't uploaded again.
    if (file && !file.uploaded) {
      updateOwnMessage(message, { sendStatus: "queued", notSavedLocally: undefined });
      file.uploaded = await uploadAttachment(client, file, turn);
      turn.signal.throwIfAborted();
      updateOwnMessage(message, { content: file.uploaded });
    }
    updateOwnMessage(message, { sendStatus: "sending" });
    // True means that the edit's words are back in the draft and its entry is dropped, so nothing
    // is left to send or mark.
    if (await whileLineHolds(returnLateEdit(client, message, turn.signal))) return;
    // Worked out anew on each try, since the answered message may have got its ID or been deleted
    // since the last one.
    const content = contentToSend(client, message);
    await whileLineHolds(inviteBack(client, roomId, content, message.hadToWait));
    turn.signal.throwIfAborted();
    const delivery = deliver(client, roomId, txnId, messageSend(client, roomId, content));
    const eventId = await whileLineHolds(delivery);
    if (turn.signal.aborted) return;
    // Not before: while this one fails too, what it answers can still be sent.
    if (content !== message.row.content) updateOwnMessage(message, { content });
    markSent(client, message, eventId);
  } catch (error) {
    // The row is to say whether a reload would lose the file.
    if (file) await file.kept;
    if (turn.signal.aborted) return;
    markFailed(client, message, error);
    // A file that had already failed before this try doesn't buzz again.
    if (file && sendStatus !== "failed") haptics.error();
    // Thrown on to the queue that called `send`, after the row has been updated.
    throw error;
  }
}

function markFailed(client: MatrixClient, message: OwnMessage, error: unknown): void {
  const { txnId, file, row } = message;
  const online = navigator.onLine;
  console.error("[Sending] Failed to send message:", error);
  if (file) {
    // Only the main type is reported: "image/png" gives "image".
    reportClientError("file-send-failed", error, { type: file.attachment.type.split("/", 1)[0], online });
    if (!file.uploaded) usePendingUploadsStore.getState().markFailed(txnId);
  } else {
    reportClientError("send-failed", error, { online });
  }

  // From now on a retry can't rely on what the client knew when the message was written.
  message.hadToWait = true;
  message.refused = isRefusal(error);
  // A refused event is given up in the client too. After other errors the pending event is left in
  // place.
  if (message.refused) cancelIfPossible(client, pendingEventOf(client, row.roomId, txnId));
  // `|| undefined` turns a false flag into an absent one, which also clears what an earlier
  // failure had set. A message written at 1000 below a row from 1200 gets 1200, so sorting doesn't
  // lift it above that row; an edit keeps its own time, having no row in a list.
  updateOwnMessage(message, {
    sendStatus: "failed",
    timestamp: editTargetOf(message) ? row.timestamp : timeThatKeepsPlace(message),
    notSavedLocally: !(file ? file.saved : readOutbox(row.sender).has(txnId)) || undefined,
    fileGone: error instanceof FileGoneError || undefined,
    nobodyThere: error instanceof NobodyThereError || undefined,
    tooLarge: (error instanceof MatrixError && error.errcode === "M_TOO_LARGE") || undefined,
  });
}
