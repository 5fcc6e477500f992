import { type MatrixClient, SecretStorage } from "matrix-js-sdk";
import type { GeneratedSecretStorageKey } from "matrix-js-sdk/lib/crypto-api/index.js";
import { secureRandomString } from "matrix-js-sdk/lib/randomstring.js";
import lockSecret from "matrix-js-sdk/lib/utils/encryptAESSecretStorageItem.js";
import { backupPublicKey } from "../cryptoMachine.ts";
import { readAccountData, writeAccountData } from "./accountData.ts";
import {
  BACKUP_FIELD,
  BACKUP_SECRET,
  DEFAULT_KEY_TYPE,
  keyType,
  type LockedSecret,
  readLockedSecret,
  readStoredSecrets,
  SECRET_NAMES,
  type SecretName,
} from "./secretStorage.ts";

/*
 * The account's secrets move to a new code in three steps, so that at any moment, whatever request fails and whenever
 * the page dies, the old code or the new one opens everything.
 */

/** Reads the secret anew each time: another device may be moving it as well, and its key must not get lost. */
async function changeLocks(
  client: MatrixClient,
  name: SecretName,
  change: (locked: LockedSecret) => LockedSecret,
): Promise<void> {
  const locked = readLockedSecret(await readAccountData(client, name)) ?? {};
  await writeAccountData(client, name, { encrypted: change(locked) });
}

/** First step: the secrets go up under the new key too. The old key still opens what it did. Gives the new key's ID. */
export async function addSecrets(
  client: MatrixClient,
  key: GeneratedSecretStorageKey,
  secrets: Record<SecretName, string>,
): Promise<string> {
  const keyId = secureRandomString(32);
  const { iv, mac } = await SecretStorage.calculateKeyCheck(key.privateKey);
  const passphrase = key.keyInfo?.passphrase;
  await writeAccountData(client, keyType(keyId), {
    algorithm: SecretStorage.SECRET_STORAGE_ALGORITHM_V1_AES,
    iv,
    mac,
    [BACKUP_FIELD]: await backupPublicKey(secrets[BACKUP_SECRET]),
    ...(passphrase && { passphrase }),
  });
  for (const name of SECRET_NAMES) {
    const added = await lockSecret(secrets[name], key.privateKey, name);
    await changeLocks(client, name, (locked) => ({ ...locked, [keyId]: added }));
  }
  return keyId;
}

/** Whether the new key still opens everything: another device that changed the code meanwhile has withdrawn it. */
export async function opensAllSecrets(client: MatrixClient, keyId: string): Promise<boolean> {
  const { keys, secrets } = await readStoredSecrets(client);
  return keys.has(keyId) && SECRET_NAMES.every((name) => secrets[name]?.[keyId]);
}

/** Second step: from now on the new key is the account's own. */
export async function switchToKey(client: MatrixClient, keyId: string): Promise<void> {
  await writeAccountData(client, DEFAULT_KEY_TYPE, { key: keyId });
}

/** Last step: the codes that there were before stop working. */
export async function dropOldKeys(client: MatrixClient, keyIds: string[]): Promise<void> {
  if (keyIds.length === 0) return;
  const isNew = ([keyId]: [string, unknown]) => !keyIds.includes(keyId);
  for (const name of SECRET_NAMES) {
    await changeLocks(client, name, (locked) => Object.fromEntries(Object.entries(locked).filter(isNew)));
  }
  for (const keyId of keyIds) await writeAccountData(client, keyType(keyId), {});
}
