import { type MatrixClient, SecretStorage } from "matrix-js-sdk";
import type { GeneratedSecretStorageKey } from "matrix-js-sdk/lib/crypto-api/index.js";
import { secureRandomString } from "matrix-js-sdk/lib/randomstring.js";
import lockSecret from "matrix-js-sdk/lib/utils/encryptAESSecretStorageItem.js";
import { writeAccountData } from "./accountData.ts";
import { DEFAULT_KEY_TYPE, keyType, type LockedSecret, type SecretName, type StoredSecrets } from "./secretStorage.ts";

/*
 * The account's secrets move to a new code in three steps, so that at any moment, whatever request fails and whenever
 * the page dies, the old code or the new one opens everything.
 */

/** Secrets that lie on the server under a new key, beside what was there. */
export interface AddedSecrets {
  keyId: string;
  locked: [SecretName, LockedSecret][];
}

/** First step: the secrets go up under the new key too. The old key still opens what it did. */
export async function addSecrets(
  client: MatrixClient,
  stored: StoredSecrets,
  key: GeneratedSecretStorageKey,
  secrets: Record<SecretName, string>,
): Promise<AddedSecrets> {
  const keyId = secureRandomString(32);
  const { iv, mac } = await SecretStorage.calculateKeyCheck(key.privateKey);
  const passphrase = key.keyInfo?.passphrase;
  await writeAccountData(client, keyType(keyId), {
    algorithm: SecretStorage.SECRET_STORAGE_ALGORITHM_V1_AES,
    iv,
    mac,
    ...(passphrase && { passphrase }),
  });
  const locked: AddedSecrets["locked"] = [];
  for (const [name, secret] of Object.entries(secrets) as [SecretName, string][]) {
    const added = { [keyId]: await lockSecret(secret, key.privateKey, name) };
    await writeAccountData(client, name, { encrypted: { ...stored.secrets[name], ...added } });
    locked.push([name, added]);
  }
  return { keyId, locked };
}

/** Second step: from now on the new key is the account's own. */
export async function switchToKey(client: MatrixClient, keyId: string): Promise<void> {
  await writeAccountData(client, DEFAULT_KEY_TYPE, { key: keyId });
}

/** Last step: the old codes stop working. */
export async function dropOldKeys(client: MatrixClient, stored: StoredSecrets, added: AddedSecrets): Promise<void> {
  for (const [name, encrypted] of added.locked) await writeAccountData(client, name, { encrypted });
  for (const keyId of stored.keys.keys()) await writeAccountData(client, keyType(keyId), {});
}
