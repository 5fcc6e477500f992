import { EventStatus, type MatrixClient } from "matrix-js-sdk";
import { cancelIfPossible, deliver, messageSend, pendingEventOf } from "../../chat/sending/pendingEvents.ts";
import { isRefusal } from "../../chat/sending/queue/isRefusal.ts";

/**
 * Sends a copy into a room, and answers whether it is there. `txnIds` has the transaction IDs of earlier tries by room:
 * under the same one, a copy whose answer was lost, or that the room's queue has sent meanwhile, isn't doubled.
 */
export async function forwardCopy(
  client: MatrixClient,
  roomId: string,
  content: Record<string, unknown>,
  txnIds: Map<string, string>,
): Promise<boolean> {
  const earlier = txnIds.get(roomId);
  const wasRefused = earlier && pendingEventOf(client, roomId, earlier)?.status === EventStatus.CANCELLED;
  const txnId = earlier && !wasRefused ? earlier : client.makeTxnId();
  txnIds.set(roomId, txnId);
  try {
    await deliver(client, roomId, txnId, messageSend(client, roomId, content));
    return true;
  } catch (error) {
    if (isRefusal(error)) cancelIfPossible(client, pendingEventOf(client, roomId, txnId));
    return false;
  }
}
