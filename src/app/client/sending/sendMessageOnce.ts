import type { MatrixClient } from "matrix-js-sdk";
import { findOnServer } from "./findOnServer.ts";
import { messageSend, sendOrCancel } from "./pendingEvents.ts";

/** What was tried, with the transaction ID of the last try. Whatever lets the user try again holds it. */
export type EarlierTries = Map<string, string>;

/**
 * For what the user may ask for again after a failure, which doesn't go out by itself. Perhaps only the answer was lost:
 * what has arrived is not sent a second time.
 */
export async function sendMessageOnce(
  client: MatrixClient,
  roomId: string,
  content: object,
  tries: EarlierTries,
): Promise<string> {
  const words = JSON.stringify(content);
  const earlier = tries.get(words);
  const arrivedAs = earlier && (await findOnServer(client, roomId, earlier));
  const send = messageSend(client, roomId, content);
  const start = (txnId: string) => {
    tries.set(words, txnId);
    return send(txnId);
  };
  const eventId = arrivedAs || (await sendOrCancel(client, roomId, start, { watched: true }));
  // Whoever changes something and changes it back says the same once more.
  tries.delete(words);
  return eventId;
}
