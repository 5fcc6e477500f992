/*
 * Checks which message each kind of failure leads to, from this directory's own errors to those of
 * the SDK's requests.
 */
import { ConnectionError, MatrixError } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { verifyErrorText } from "./verifyErrorText.ts";

// "bad MAC" in the second row means a wrong passphrase, but the "mac" in the last two is part of
// an address and mustn't count.
test.each([
  [new Error("Invalid recovery key"), "Invalid Secret Storage Key format."],
  [new Error("Error decrypting secret m.cross_signing.master: bad MAC"), "Incorrect passphrase."],
  [new Error("No secret storage key on this account"), "Secret storage is not set up"],
  [new Error("importCrossSigningKeys failed to import the keys"), "Encryption data on this device is corrupted."],
  [new Error("Backup decryption key not found in Secret Storage"), "Backup decryption key not found"],
  // Their texts hold the address and whatever the server says, which must not read as a wrong code.
  [new MatrixError({ error: "Can't decrypt" }, 500, "https://mac.example/keys"), "MatrixError: [500]"],
  [new ConnectionError("fetch failed: https://mac.example"), "fetch failed"],
])("%s", (error, start) => {
  // Only the beginning is compared, so the rest of the message may change freely.
  expect(verifyErrorText(error, "Desktop").startsWith(start)).toBe(true);
});
