import { EventStatus, type MatrixClient, type MatrixEvent, type Room } from "matrix-js-sdk";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { cancelIfPossible, deliver } from "../../../app/client/sending/pendingEvents.ts";
import { queueOf } from "../queue/roomQueues.ts";
import { newOwnMessage, ownMessages } from "./ownMessages.ts";
import { queueOwnMessage } from "./queueOwnMessage.ts";

/**
 * An event that was sent past the queue, failed, and was not given up by its sender joins the queue. Left lying, it
 * would never arrive, and the client would turn down every new event of its room.
 */
export function adoptFailedEvent(client: MatrixClient, room: Room, txnId: string, event: MatrixEvent): void {
  const { roomId } = room;
  if (event.status !== EventStatus.NOT_SENT || ownMessages.has(txnId) || queueOf(roomId).has(txnId)) return;

  if (event.getType() === "m.room.message") {
    const sender = client.getSafeUserId();
    const { row } = newOwnMessage(txnId, { roomId, sender, content: event.getContent(), timestamp: event.getTs() });
    queueOwnMessage(client, { txnId, row: { ...row, sendStatus: "failed" } }, "failed");
    return;
  }

  async function send(): Promise<void> {
    if (event.status !== EventStatus.NOT_SENT) return;
    try {
      await deliver(client, roomId, txnId, () => client.resendEvent(event, room));
    } catch (error) {
      console.error("[Sending] Failed to resend:", error);
      if (isRefusal(error)) cancelIfPossible(client, event);
      throw error;
    }
  }
  queueOf(roomId).add({ txnId, send }, "failed");
}
