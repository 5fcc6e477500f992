import { Direction, Filter, type MatrixClient } from "matrix-js-sdk";
import { timeOfTransactionId } from "./compareTransactionIds.ts";
import { isRefusal } from "./isRefusal.ts";

/** For this long any homeserver knows a repeated request by its transaction ID, and any request has ended by then. */
const TRANSACTION_MEMORY_MS = 5 * 60_000;
const OWN_EVENTS = 100;

export const isOldTransaction = (txnId: string): boolean =>
  Date.now() - timeOfTransactionId(txnId) > TRANSACTION_MEMORY_MS;

/** The ID of an own message that has arrived although neither an answer nor a sync said so. */
export async function findOnServer(client: MatrixClient, roomId: string, txnId: string): Promise<string | undefined> {
  const own = new Filter(client.getUserId());
  own.setDefinition({ room: { timeline: { senders: [client.getSafeUserId()] } } });
  try {
    const { chunk } = await client.createMessagesRequest(roomId, null, OWN_EVENTS, Direction.Backward, own);
    return chunk.find(({ unsigned }) => unsigned?.transaction_id === txnId)?.event_id;
  } catch (error) {
    if (isRefusal(error)) return undefined;
    throw error;
  }
}
