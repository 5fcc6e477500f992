import { EventType, type MatrixClient, type MatrixEvent, MatrixEventEvent } from "matrix-js-sdk";
import { pause } from "../../waiting/pause.ts";
import { decryptWithEdit } from "./fetchedEvents.ts";

/** Rows are worth this much waiting, so that they don't first say "Decrypting..." and then change their height. */
const DECRYPTION_WAIT_MS = 300;

export const isUnreadable = (event: MatrixEvent | null): boolean =>
  event !== null && (event.getType() === EventType.RoomMessageEncrypted || event.isDecryptionFailure());

/** Decrypts what isn't readable yet. Settles when that is done, or has taken too long to wait for. */
export async function decryptLoaded(client: MatrixClient, events: readonly MatrixEvent[]): Promise<void> {
  const waiting = events.filter((event) => isUnreadable(event) || isUnreadable(event.replacingEvent()));
  if (waiting.length === 0) return;
  for (const event of waiting.flatMap((message) => [message, message.replacingEvent() ?? message])) {
    // Once a page holds an event that it knows, the client stops passing on the decryptions of the rest, also late ones.
    client.reEmitter.reEmit(event, [MatrixEventEvent.Decrypted]);
  }
  const all = Promise.allSettled(waiting.map((event) => decryptWithEdit(client, event)));
  await Promise.race([all, pause(DECRYPTION_WAIT_MS)]);
}
