import { EventStatus, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { findOnServer, isOldTransaction } from "../../../app/client/sending/findOnServer.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { cancelIfPossible, deliver, pendingEventOf } from "../../../app/client/sending/pendingEvents.ts";
import { readWithdrawals, removeWithdrawal, saveWithdrawal } from "../../../model/unsent/withdrawals.ts";
import { usePendingUploadsStore } from "../../attachments/pendingUploadsStore.ts";
import { withoutReply } from "../content/replyContent.ts";
import { queueOf } from "../queue/roomQueues.ts";
import { editTargetOf, type OwnMessage, ownMessages, ownMessagesOf, withdrawnMessages } from "./ownMessages.ts";
import { removeRow } from "./ownRows.ts";
import { changeRepliesTo, removeDeviceCopy } from "./settleOwnMessage.ts";

/** Takes a message out of the queue, off the screen and off the device. */
export function dropOwnMessage(client: MatrixClient, message: OwnMessage): void {
  const { txnId, row } = message;
  changeRepliesTo(message, withoutReply);
  ownMessages.delete(txnId);
  removeDeviceCopy(message);
  usePendingUploadsStore.getState().removeUpload(txnId);
  removeRow(row.roomId, row.eventId);
  cancelIfPossible(client, pendingEventOf(client, row.roomId, txnId));
  queueOf(row.roomId).remove(txnId);
}

/** For a chat that the user leaves: whoever comes back later doesn't mean these any more. */
export function dropMessagesTo(client: MatrixClient, roomId: string): void {
  for (const message of ownMessagesOf(roomId)) dropOwnMessage(client, message);
}

/** Its request may be on the way, or have arrived without an answer: `followWithdrawn` sees to the rest. */
export function withdrawOwnMessage(client: MatrixClient, message: OwnMessage): void {
  withdrawnMessages.add(message.txnId);
  saveWithdrawal(message.row.sender, message.txnId, message.row.roomId);
  dropOwnMessage(client, message);
}

/** Edits of a message that are not sent yet; with `which` "refused", only those that never will be. */
export function dropEditsOf(client: MatrixClient, roomId: string, targetId: string, which: "all" | "refused"): void {
  for (const edit of ownMessagesOf(roomId)) {
    if (editTargetOf(edit) !== targetId) continue;
    if (edit.refused) dropOwnMessage(client, edit);
    else if (which === "all") withdrawOwnMessage(client, edit);
  }
}

/** Stops a withdrawn message at the first chance, and deletes it on the server if it got there after all. */
export function followWithdrawn(client: MatrixClient, roomId: string, txnId: string, event: MatrixEvent): void {
  const eventId = event.getId();
  if (!eventId || (event.status && event.status !== EventStatus.SENT)) {
    cancelIfPossible(client, event);
    return;
  }
  takeBack(client, roomId, txnId, eventId);
}

/** Sees to what earlier pages have withdrawn and not taken back. */
export function resumeWithdrawals(client: MatrixClient): void {
  const userId = client.getSafeUserId();
  for (const { txnId, roomId } of readWithdrawals(userId)) {
    withdrawnMessages.add(txnId);
    queueOf(roomId).add({
      txnId,
      async send() {
        const eventId = await findOnServer(client, roomId, txnId);
        if (eventId) takeBack(client, roomId, txnId, eventId);
        else if (isOldTransaction(txnId)) removeWithdrawal(userId, txnId);
      },
    });
  }
}

function takeBack(client: MatrixClient, roomId: string, txnId: string, eventId: string): void {
  if (!withdrawnMessages.delete(txnId)) return;
  // Not while the client is still telling its listeners of this event.
  queueMicrotask(async () => {
    removeRow(roomId, eventId);
    try {
      await deliver(client, roomId, client.makeTxnId(), (deletionId) =>
        client.redactEvent(roomId, eventId, deletionId),
      );
      removeRow(roomId, eventId);
    } catch (error) {
      console.warn("[Sending] Couldn't take a deleted message back yet:", error);
      // The client keeps the failed deletion, and the room's queue sends it again.
      if (!isRefusal(error)) return;
    }
    removeWithdrawal(client.getSafeUserId(), txnId);
  });
}
