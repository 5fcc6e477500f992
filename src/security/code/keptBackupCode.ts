import type { MatrixClient } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";
import { settleToPair } from "../../app/session/passwordCheck/passwordCheck.ts";
import { withTimeout } from "../../app/waiting/withTimeout.ts";
import { opensBackup } from "../backup/opensBackup.ts";
import { lockOrphanedBackup } from "../backup/setupKeyBackupWithPassphrase.ts";
import { decodeRecoveryKeyText } from "../restore/recoveryKeyText.ts";
import { forgetBackupCode, readBackupCode } from "./backupCode.ts";

const LOOK_UP_MS = 8000;

/**
 * The code kept on this device, if it opens the account's backup. The code of a backup that was replaced since, maybe
 * on another device, is forgotten. Fails when the server can't tell.
 */
export async function checkKeptCode(client: MatrixClient, userId: string): Promise<string | null> {
  const kept = await readBackupCode(userId);
  if (!kept) return null;
  const key = decodeRecoveryKeyText(kept.code);
  const opens = await opensBackup(client, key);
  if (opens !== false) return opens ? kept.code : null;

  // The code opens the history from the first step on, also where the server then wants a password for the identity.
  const [failure] = await settleToPair(lockOrphanedBackup(client, key));
  if (await opensBackup(client, key)) return kept.code;
  if (failure) throw failure;
  // A set-up may have put its new code here meanwhile, and there is no other copy of that.
  if ((await readBackupCode(userId))?.code !== kept.code) return await checkKeptCode(client, userId);
  forgetBackupCode(userId);
  return null;
}

/** For offering to save the code; nothing while the server can't be asked. */
export async function readCurrentBackupCode(client: MatrixClient, userId: string): Promise<string | null> {
  try {
    return await checkKeptCode(client, userId);
  } catch (error) {
    console.warn("[Backup] Could not check the kept backup code:", error);
    return null;
  }
}

/**
 * For users who have nothing else: while the server can't tell whether the code still opens the backup, one that may be
 * outdated is better than none.
 */
export async function readUsableBackupCode(userId: string): Promise<string | null> {
  const client = getClient();
  try {
    if (client) return await withTimeout(checkKeptCode(client, userId), LOOK_UP_MS, "Checking the backup code");
  } catch (error) {
    console.warn("[Backup] Could not check the kept backup code:", error);
  }
  return (await readBackupCode(userId))?.code ?? null;
}
