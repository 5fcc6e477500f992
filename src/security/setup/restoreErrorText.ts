/*
 * Turns whatever a restore threw into a translated text: failed requests are recognised first,
 * then the message is matched against a table, and a general text covers the rest.
 */
import type { TextKey } from "../../text/catalogue.ts";
import { translate } from "../../text/translate.ts";
import { isFailedRequest } from "../restore/verifyErrorText.ts";

/**
 * The first match wins, so a message that contains "invalid" gets the "wrong" text even if a later
 * pattern fits too.
 */
const TEXTS: readonly [RegExp, TextKey][] = [
  [/bad mac|incorrect|invalid|wrong/i, "auth.setup.restoreError.wrong"],
  [/Backup decryption key not found in Secret Storage/i, "auth.setup.restoreError.noKey"],
  [/Cross-signing keys are missing/i, "auth.setup.restoreError.noCrossSigning"],
  [/not created with a passphrase/i, "auth.setup.restoreError.needsCode"],
  [/No backup found/i, "auth.setup.restoreError.noBackup"],
];

/** Tells the user why the history could not be loaded. */
export function restoreErrorText(error: unknown): string {
  // A thrown value that isn't an Error is matched by its string form and has no cause.
  const { message, cause } = error instanceof Error ? error : new Error(String(error));
  if (isFailedRequest(error) || isFailedRequest(cause)) return translate("auth.setup.restoreError.failed");
  const [, key] = TEXTS.find(([signs]) => signs.test(message)) ?? [];
  return translate(key ?? "auth.setup.restoreError.failed");
}
