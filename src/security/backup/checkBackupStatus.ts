import type { MatrixClient } from "matrix-js-sdk";
import { type BackupStatus, DEFAULT_BACKUP_STATUS } from "../../app/session/backupStatus.ts";
import { enableBackup } from "./enableBackup.ts";
import { fetchBackupInfo } from "./fetchBackupInfo.ts";
import { followBackup } from "./followBackup.ts";

/**
 * Whether the account has a key backup that this device can read; if so, the device adds its keys to it from now on.
 * Never fails; without an answer it isn't `checked`.
 */
export async function checkBackupStatus(client: MatrixClient): Promise<BackupStatus> {
  try {
    const crypto = client.getCrypto();
    if (!crypto) return DEFAULT_BACKUP_STATUS;
    const info = await fetchBackupInfo(client);
    if (!info) return { hasBackup: false, isTrusted: false, needsSetup: true, checked: true };
    // A signature alone makes a backup trustworthy, but opens nothing.
    const { trusted, matchesDecryptionKey } = await crypto.isKeyBackupTrusted(info);
    await followBackup(client, info.version);
    // The SDK looks for the backup once, at its start: after an outage just then, it would never add to it.
    const isOff = (await crypto.getActiveSessionBackupVersion()) !== info.version;
    if (isOff && (trusted || matchesDecryptionKey)) await enableBackup(crypto);
    return {
      hasBackup: true,
      isTrusted: matchesDecryptionKey,
      needsSetup: !matchesDecryptionKey,
      checked: true,
      version: info.version,
    };
  } catch (error) {
    console.warn("[Backup] Could not look up the key backup:", error);
    return DEFAULT_BACKUP_STATUS;
  }
}
