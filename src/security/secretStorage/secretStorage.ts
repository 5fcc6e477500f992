import { type MatrixClient, SecretStorage } from "matrix-js-sdk";
import type { AESEncryptedSecretStoragePayload } from "matrix-js-sdk/lib/@types/AESEncryptedSecretStoragePayload.js";
import decryptSecret from "matrix-js-sdk/lib/utils/decryptAESSecretStorageItem.js";
import { isRecord } from "../../app/values/isRecord.ts";
import { readAccountData } from "./accountData.ts";

/*
 * The account's private keys on the server, locked with the backup code or the backup password. While they are being
 * moved to a new code, each secret is locked with the old and the new one side by side; so everything here goes by
 * the key that fits, never by the default key alone.
 */

export const BACKUP_SECRET = "m.megolm_backup.v1";
export const SECRET_NAMES = [
  "m.cross_signing.master",
  "m.cross_signing.self_signing",
  "m.cross_signing.user_signing",
  BACKUP_SECRET,
] as const;
export type SecretName = (typeof SECRET_NAMES)[number];

export const DEFAULT_KEY_TYPE = "m.secret_storage.default_key";
export const BACKUP_FIELD = "com.wyndlark.backup";
export const keyType = (keyId: string): string => `m.secret_storage.key.${keyId}`;

/** One secret, locked once with each key. */
export type LockedSecret = Record<string, AESEncryptedSecretStoragePayload>;

interface KeyDescription {
  algorithm: string;
  iv: string;
  mac: string;
  /** Present when the key comes from a password. */
  passphrase?: { salt: string; iterations: number };
  /** The public key of the backup that this key was made for. Other clients don't say. */
  backup?: string;
}

export interface StoredSecrets {
  defaultKeyId: string | undefined;
  /** The descriptions of all keys in use, the default one first. */
  keys: Map<string, KeyDescription>;
  secrets: Partial<Record<SecretName, LockedSecret>>;
}

function readPassphrase(value: unknown): KeyDescription["passphrase"] {
  if (!isRecord(value) || !value.algorithm || !value.salt) return undefined;
  const iterations = Number(value.iterations);
  return iterations > 0 ? { salt: String(value.salt), iterations } : undefined;
}

function readKeyDescription(content: Record<string, unknown> | undefined): KeyDescription | undefined {
  if (content?.algorithm !== SecretStorage.SECRET_STORAGE_ALGORITHM_V1_AES) return undefined;
  return {
    algorithm: content.algorithm,
    iv: typeof content.iv === "string" ? content.iv : "",
    mac: typeof content.mac === "string" ? content.mac : "",
    passphrase: readPassphrase(content.passphrase),
    backup: typeof content[BACKUP_FIELD] === "string" ? content[BACKUP_FIELD] : undefined,
  };
}

function isPayload(value: unknown): value is AESEncryptedSecretStoragePayload {
  return isRecord(value) && [value.iv, value.ciphertext, value.mac].every((part) => typeof part === "string");
}

export function readLockedSecret(content: Record<string, unknown> | undefined): LockedSecret | undefined {
  if (!isRecord(content?.encrypted)) return undefined;
  const entries = Object.entries(content.encrypted).filter((entry): entry is [string, LockedSecret[string]] =>
    isPayload(entry[1]),
  );
  return entries.length > 0 ? Object.fromEntries(entries) : undefined;
}

export async function readStoredSecrets(client: MatrixClient): Promise<StoredSecrets> {
  const [defaultKey, ...contents] = await Promise.all(
    [DEFAULT_KEY_TYPE, ...SECRET_NAMES].map((type) => readAccountData(client, type)),
  );
  const defaultKeyId = typeof defaultKey?.key === "string" ? defaultKey.key : undefined;
  const secrets: StoredSecrets["secrets"] = {};
  for (const [index, name] of SECRET_NAMES.entries()) secrets[name] = readLockedSecret(contents[index]);

  const keyIds = new Set([defaultKeyId, ...Object.values(secrets).flatMap((secret) => Object.keys(secret ?? {}))]);
  const described = await Promise.all(
    [...keyIds].map(async (id) => [id, id && readKeyDescription(await readAccountData(client, keyType(id)))] as const),
  );
  const keys = new Map<string, KeyDescription>();
  for (const [id, description] of described) if (id && description) keys.set(id, description);
  return { defaultKeyId, keys, secrets };
}

/** A description without a check value fits every key. */
export async function keyFits(key: Uint8Array<ArrayBuffer>, description: KeyDescription): Promise<boolean> {
  if (!description.mac) return true;
  const { mac } = await SecretStorage.calculateKeyCheck(key, description.iv);
  return SecretStorage.trimTrailingEquals(mac) === SecretStorage.trimTrailingEquals(description.mac);
}

/** Which of the account's keys this one is; nothing when it is none of them. */
export async function findKeyId(stored: StoredSecrets, key: Uint8Array<ArrayBuffer>): Promise<string | undefined> {
  for (const [id, description] of stored.keys) if (await keyFits(key, description)) return id;
  return undefined;
}

/** Nothing when the account holds no such secret under that key. */
export async function openSecret(
  stored: StoredSecrets,
  name: SecretName,
  keyId: string,
  key: Uint8Array<ArrayBuffer>,
): Promise<string | undefined> {
  const locked = stored.secrets[name]?.[keyId];
  return locked && decryptSecret(locked, key, name);
}
