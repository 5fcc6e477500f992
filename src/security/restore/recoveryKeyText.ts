import { decodeRecoveryKey } from "matrix-js-sdk/lib/crypto-api/recovery-key.js";

/** A backup code as people type it: white space anywhere doesn't matter. */
export function decodeRecoveryKeyText(text: string): Uint8Array<ArrayBuffer> {
  try {
    return decodeRecoveryKey(text.replace(/\s/g, ""));
  } catch (error) {
    throw new Error("Invalid recovery key", { cause: error });
  }
}

export function isRecoveryKeyText(text: string): boolean {
  try {
    decodeRecoveryKeyText(text);
    return true;
  } catch {
    return false;
  }
}
