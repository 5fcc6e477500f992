import { getClient } from "../../app/client/clientState.ts";
import { findRemoteIdForTxn } from "../../app/client/events/eventLookups.ts";
import { isRefusal } from "../../app/client/sending/isRefusal.ts";
import { cancelIfPossible, deliver, pendingEventOf } from "../../app/client/sending/pendingEvents.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import { findRow } from "../../model/messages/roomTimelines.ts";
import { openChatRoomIds } from "../../model/rooms/openChatRoomIds.ts";
import { refreshPreview } from "../../model/rooms/touchedRooms.ts";
import { ownMessages, ownMessagesOf } from "./own/ownMessages.ts";
import { removeRow } from "./own/ownRows.ts";
import { dropEditsOf, dropOwnMessage, withdrawOwnMessage } from "./own/withdrawOwnMessage.ts";

/** Deletes a row of a chat or a thread, sent or not. Answers false when the message stays, which the user is to be told. */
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

  const deletionId = client.makeTxnId();
  try {
    await deliver(client, roomId, deletionId, (txnId) => client.redactEvent(roomId, eventId, txnId));
  } catch (error) {
    console.error("Error deleting message:", error);
    // Who has left the chat believes that it is gone, and nothing there can tell. The room's queue goes on with it.
    if (!openChatRoomIds.has(roomId) && !isRefusal(error)) return true;
    cancelIfPossible(client, pendingEventOf(client, roomId, deletionId));
    return false;
  }
  dropEditsOf(client, roomId, eventId, "all");
  const unconfirmed = ownMessagesOf(roomId).find(({ row }) => row.eventId === eventId);
  if (unconfirmed) dropOwnMessage(client, unconfirmed);
  removeRow(roomId, eventId);
  return true;
}
