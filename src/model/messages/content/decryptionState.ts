import type { MatrixEvent } from "matrix-js-sdk";
import type { TimelineEvent } from "../timelineEvent.ts";
import { readContent } from "./readContent.ts";

/** The error of a row whose decryption hasn't ended yet. It is compared, never shown. */
export const DECRYPTING = "Decrypting...";

const OLD_AFTER_MS = 24 * 60 * 60 * 1000;

type DecryptionState = Pick<TimelineEvent, "decryptionError" | "decryptionReason">;

/** No fields at all for an event that can be read. */
export function getDecryptionState(event: MatrixEvent): DecryptionState {
  const { msgtype, body } = readContent(event.getContent());
  if (event.isDecryptionFailure() || msgtype === "m.bad.encrypted") {
    return {
      decryptionError: body || "Unable to decrypt message",
      decryptionReason: event.decryptionFailureReason ?? undefined,
    };
  }
  return event.getType() === "m.room.encrypted" && !body ? { decryptionError: DECRYPTING } : {};
}

/** Whether the key of an unreadable message is unlikely to come by itself. */
export function isOldUndecryptable(row: TimelineEvent, now = Date.now()): boolean {
  if (!row.decryptionError || row.decryptionError === DECRYPTING) return false;
  return row.decryptionReason?.startsWith("HISTORICAL_MESSAGE") === true || now - row.timestamp > OLD_AFTER_MS;
}
