import type { MatrixClient } from "matrix-js-sdk";
import { opensBackup } from "../backup/opensBackup.ts";
import { forgetBackupCode, readBackupCode } from "./backupCode.ts";
import { decodeRecoveryKeyText } from "../restore/recoveryKeyText.ts";
import { verifyDeviceWithSecretStorageKey } from "../restore/verifyDevice.ts";

/**
 * The code kept on this device, for showing it or offering to save it. A code of a backup that was replaced since,
 * maybe on another device, is forgotten; nothing either while the server can't be asked.
 */
export async function readCurrentBackupCode(
  client: MatrixClient,
  userId: string,
): Promise<{ code: string; saved: boolean } | null> {
  const kept = await readBackupCode(userId);
  if (!kept) return null;
  try {
    if (await opensBackup(client, decodeRecoveryKeyText(kept.code))) return kept;
    forgetBackupCode(userId);
  } catch (error) {
    console.warn("[Backup] Could not check the kept backup code:", error);
  }
  return null;
}

/**
 * Loads the history with the code kept on this device. It is there when the server ended an earlier session of the
 * same user, who has maybe never seen the code. False when there is none, or it didn't work.
 */
export async function restoreWithKeptCode(client: MatrixClient, userId: string): Promise<boolean> {
  const kept = await readCurrentBackupCode(client, userId);
  if (!kept) return false;
  try {
    await verifyDeviceWithSecretStorageKey(client, kept.code);
    return true;
  } catch {
    return false;
  }
}
