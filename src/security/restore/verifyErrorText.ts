/*
 * Turns the error of a failed device verification into text for the user. verifyErrorText takes
 * the error's message, or a default, and looks for telling words in it, from the most specific
 * cause to the least. Errors that isFailedRequest recognises skip this search and keep their own
 * message.
 */
import { isRecord } from "../../app/values/isRecord.ts";

/**
 * Contains "decrypt", so verifyErrorText has to exempt it from the wrong-key signs.
 */
export const NO_BACKUP_KEY = "Backup decryption key not found in Secret Storage";

const WRONG_KEY = "Incorrect passphrase. Please check your passphrase and try again.";

const corruptedText = (diagnostic: string) =>
  [
    "Encryption data on this device is corrupted.",
    "",
    "To fix this:",
    "1. Close this app",
    "2. Clear site data for this website",
    "   • iOS: Settings → Safari → Advanced → Website Data → Find this site → Delete",
    '   • Or: Long-press the refresh button → "Request Desktop Website" won\'t help here',
    "3. Re-open the app and log in again",
    "4. Enter your passphrase to verify",
    "",
    "Your messages are safe - they're stored on the server.",
    "",
    `Diagnostic: ${diagnostic}`,
  ].join("\n");

/** A request that failed says nothing about the key, whatever words its address or the server's answer holds. */
export const isFailedRequest = (error: unknown): boolean =>
  isRecord(error) && (error.httpStatus !== undefined || error.name === "ConnectionError");

/** What the failure of a device verification means for the user. */
export function verifyErrorText(error: unknown, diagnostic: string): string {
  // Anything that is not an Error, or has an empty message, gets the default, which matches none
  // of the signs below.
  const message = (error instanceof Error && error.message) || "Failed to verify device";
  // Case counts: "importCrossSigningKeys" holds "import" but not "keys", which is why it is a sign
  // of its own.
  const says = (...signs: string[]) => !isFailedRequest(error) && signs.some((sign) => message.includes(sign));

  if (says("Invalid recovery key", "decode", "DecodeError")) {
    return "Invalid Secret Storage Key format. Please check that you entered it correctly.";
  }
  if (says("MAC", "mac")) return WRONG_KEY;
  // Without the exception, "Backup decryption key not found in Secret Storage" would match
  // "decrypt" and blame the passphrase. With it, that message falls through to the last line and
  // is shown as it is, with the diagnostic.
  if (says("incorrect", "decrypt", "Decryption") && !message.includes(NO_BACKUP_KEY)) return WRONG_KEY;
  if (says("No secret storage key")) {
    return "Secret storage is not set up on this account. Please create a backup first.";
  }
  if (says("importCrossSigningKeys") || (says("import") && says("keys"))) return corruptedText(diagnostic);
  return `${message}\n\nDiagnostic: ${diagnostic}`;
}
