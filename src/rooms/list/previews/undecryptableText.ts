import type { MatrixEvent } from "matrix-js-sdk";
import { translate } from "../../../text/translate.ts";

export const PREVIEW_WAITING_TEXT = translate("shared.previews.waitingForMessage");
const PREVIEW_OLDER_NOT_LOADED_TEXT = translate("shared.previews.olderNotLoaded");

export const isPlaceholderPreview = (text: string): boolean =>
  text === PREVIEW_WAITING_TEXT || text === PREVIEW_OLDER_NOT_LOADED_TEXT;

/** So long a missing key may still come. */
export const KEY_WAIT_MS = 86_400_000;

/** What stands for a message that this device can't read. */
export function undecryptableText(event: MatrixEvent, now = Date.now()): string {
  const isOlder = event.decryptionFailureReason?.startsWith("HISTORICAL_MESSAGE") || now - event.getTs() > KEY_WAIT_MS;
  return isOlder ? PREVIEW_OLDER_NOT_LOADED_TEXT : PREVIEW_WAITING_TEXT;
}
