import { getClient } from "../../app/client/clientState.ts";
import { findRemoteIdForTxn } from "../../app/client/eventLookups.ts";
import { isServerEventId } from "../../messages/rows/isServerEventId.ts";
import { refreshPreview } from "../../rooms/list/building/touchedRooms.ts";
import { findRow } from "../timeline/roomTimelines.ts";
import { ownMessages, ownMessagesOf } from "./own/ownMessages.ts";
import { removeRow } from "./own/ownRows.ts";
import { dropEditsOf, dropOwnMessage, withdrawOwnMessage } from "./own/withdrawOwnMessage.ts";
import { sendOrCancel } from "./pendingEvents.ts";

/** Deletes a row of a chat or a thread, sent or not. Answers false when the message is still there. */
export async function deleteMessage(roomId: string, rowId: string): Promise<boolean> {
  const client = getClient();
  if (!client) return false;
  // It may have gone out while the user was asked whether to delete it.
  const knownId = findRow(roomId, rowId)?.eventId ?? rowId;
  const eventId = isServerEventId(knownId) ? knownId : findRemoteIdForTxn(client, roomId, rowId);
  if (!eventId) {
    const message = ownMessages.get(rowId);
    if (message) withdrawOwnMessage(client, message);
    else removeRow(roomId, rowId);
    refreshPreview(roomId);
    return true;
  }

  try {
    await sendOrCancel(client, roomId, (txnId) => client.redactEvent(roomId, eventId, txnId));
  } catch (error) {
    console.error("Error deleting message:", error);
    return false;
  }
  dropEditsOf(client, roomId, eventId, "all");
  const unconfirmed = ownMessagesOf(roomId).find(({ row }) => row.eventId === eventId);
  if (unconfirmed) dropOwnMessage(client, unconfirmed);
  removeRow(roomId, eventId);
  return true;
}
