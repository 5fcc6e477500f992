import type { MatrixClient } from "matrix-js-sdk";
import { backupPublicKey } from "../cryptoMachine.ts";
import { withSubtleCrypto } from "../plainHttp/installFallbackSubtleCrypto.ts";
import {
  BACKUP_SECRET,
  findKeyId,
  openSecret,
  readStoredSecrets,
  type StoredSecrets,
} from "../secretStorage/secretStorage.ts";
import { type BackupInfo, fetchBackupInfo } from "./fetchBackupInfo.ts";

/** Whether a backup's private key belongs to that backup, and not to an earlier one. */
export async function isKeyOfBackup(privateKey: string, info: BackupInfo): Promise<boolean> {
  return "public_key" in info.auth_data && info.auth_data.public_key === (await backupPublicKey(privateKey));
}

/** The account's keys that open this backup, as far as can be told without having them. */
export function keysOfBackup({ keys, secrets }: StoredSecrets, info: BackupInfo): string[] {
  const publicKey = "public_key" in info.auth_data ? info.auth_data.public_key : undefined;
  return [...keys].flatMap(([id, { backup = publicKey }]) =>
    secrets[BACKUP_SECRET]?.[id] && backup === publicKey ? [id] : [],
  );
}

/**
 * Whether a code's key opens the account's backup as it is now; nothing when there is no backup, which may be about to
 * be made. Fails when the server can't tell.
 */
export function opensBackup(client: MatrixClient, key: Uint8Array<ArrayBuffer>): Promise<boolean | undefined> {
  return withSubtleCrypto(async () => {
    const [stored, info] = await Promise.all([readStoredSecrets(client), fetchBackupInfo(client)]);
    if (!info) return undefined;
    const keyId = await findKeyId(stored, key);
    const privateKey = keyId && (await openSecret(stored, BACKUP_SECRET, keyId, key));
    return Boolean(privateKey && (await isKeyOfBackup(privateKey, info)));
  });
}
