import { EventStatus, type MatrixClient } from "matrix-js-sdk";
import { findRemoteIdForTxn } from "../../app/client/events/eventLookups.ts";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { isRefusal } from "../../app/client/sending/isRefusal.ts";
import { cancelIfPossible, deliver, messageSend, pendingEventOf } from "../../app/client/sending/pendingEvents.ts";
import { inviteBack } from "../../media/sending/inviteBack.ts";

/**
 * The transaction IDs of copies that have failed, by room and content. Under the same one, a copy whose answer was lost,
 * or that the room's queue has sent meanwhile, isn't doubled, also when the user opens the sheet anew to try again.
 */
const failedTries = new WeakMap<MatrixClient, Map<string, string>>();

/** Sends a copy into a room, and answers whether it is there. */
export async function forwardCopy(roomId: string, content: Record<string, unknown>): Promise<boolean> {
  const client = await clientFor(roomId).catch(() => undefined);
  if (!client) return false;
  const failed = failedTries.get(client) ?? new Map<string, string>();
  failedTries.set(client, failed);
  const copy = roomId + JSON.stringify(content);
  const earlier = failed.get(copy);
  const txnId = earlier && !isOver(client, roomId, earlier) ? earlier : client.makeTxnId();
  try {
    await inviteBack(client, roomId, content);
    await deliver(client, roomId, txnId, messageSend(client, roomId, content));
    failed.delete(copy);
    return true;
  } catch (error) {
    failed.set(copy, txnId);
    if (isRefusal(error)) cancelIfPossible(client, pendingEventOf(client, roomId, txnId));
    return false;
  }
}

/** The server has refused it, or the user has deleted it. */
function isOver(client: MatrixClient, roomId: string, txnId: string): boolean {
  if (pendingEventOf(client, roomId, txnId)?.status === EventStatus.CANCELLED) return true;
  const arrivedAs = findRemoteIdForTxn(client, roomId, txnId);
  return Boolean(arrivedAs && client.getRoom(roomId)?.findEventById(arrivedAs)?.isRedacted());
}
