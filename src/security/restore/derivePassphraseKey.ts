import type { MatrixClient } from "matrix-js-sdk";
import { deriveRecoveryKeyFromPassphrase as deriveKey } from "matrix-js-sdk/lib/crypto-api/key-passphrase.js";
import { encodeRecoveryKey } from "matrix-js-sdk/lib/crypto-api/recovery-key.js";
import { withSubtleCrypto } from "../plainHttp/installFallbackSubtleCrypto.ts";
import { BACKUP_SECRET, keyFits, readStoredSecrets } from "../secretStorage/secretStorage.ts";

/** The key to the account's secrets, with its text as people know it. */
export interface DerivedSecretStorageKey {
  privateKey: Uint8Array<ArrayBuffer>;
  encodedPrivateKey: string;
}

const KEY_BYTES = 32;

/** The same password gives the same key everywhere, also where the page lacks the browser's own crypto. */
export async function derivePassphraseKeyBits(
  password: string,
  salt: string,
  iterations: number,
): Promise<Uint8Array<ArrayBuffer>> {
  try {
    return await deriveKey(password, salt, iterations);
  } catch (error) {
    if (!String(error).includes("Password-based backup is not available")) throw error;
    console.warn("[Backup] Deriving the key in software: this page has no SubtleCrypto");
    const { pbkdf2 } = await import("../plainHttp/softwareCrypto.ts");
    const encoder = new TextEncoder();
    return new Uint8Array(
      await pbkdf2("SHA-512", encoder.encode(password), encoder.encode(salt), iterations, KEY_BYTES),
    );
  }
}

/** Turns the backup password into the key that it stands for. Whether the password is right shows when the key is used. */
export async function deriveRecoveryKeyFromPassphrase(
  client: MatrixClient,
  password: string,
): Promise<DerivedSecretStorageKey> {
  if (!client.getCrypto()) throw new Error("Encryption is not initialized");
  const stored = await readStoredSecrets(client);
  if (!stored.defaultKeyId && !stored.secrets[BACKUP_SECRET]) {
    throw new Error("No Secret Storage key found on server. Please set up backup first.");
  }
  if (stored.keys.size === 0) throw new Error("Secret Storage key info not found on server");

  let derived: Uint8Array<ArrayBuffer> | undefined;
  for (const description of stored.keys.values()) {
    if (!description.passphrase) continue;
    const { salt, iterations } = description.passphrase;
    derived = await derivePassphraseKeyBits(password, salt, iterations);
    const key = derived;
    if (await withSubtleCrypto(() => keyFits(key, description))) break;
  }
  if (!derived) {
    throw new Error(
      'This backup was not created with a passphrase. Please use your recovery key instead (the long string starting with "E").',
    );
  }
  const encodedPrivateKey = encodeRecoveryKey(derived);
  if (!encodedPrivateKey) throw new Error("Failed to derive recovery key from passphrase");
  return { privateKey: derived, encodedPrivateKey };
}
