import type { MatrixClient } from "matrix-js-sdk";
import { checkBackupStatus } from "../../../security/backup/checkBackupStatus.ts";
import { getSskStorageInfo } from "../../../security/rememberedKey.ts";
import { attemptAutoVerifyWithStoredSSK } from "../../../security/restore/autoVerify.ts";
import { useSessionStore } from "../../session/sessionStore.ts";
import { getClient } from "../clientState.ts";

/**
 * Finds out whether this device can read the account's history, and marks the set-up as needed where it can't.
 * Answers false when the server couldn't tell: then nothing may be concluded, least of all that there is no backup.
 */
export async function checkBackup(client: MatrixClient): Promise<boolean> {
  const session = useSessionStore.getState();
  const status = await checkBackupStatus(client);
  if (!status.checked) return false;
  // Somebody else may have looked, and set a backup up, in the meantime.
  if (getClient() !== client || useSessionStore.getState().backupStatus.checked) return true;
  session.setBackupStatus(status);
  if (session.needsFirstTimeSetup === false || status.isTrusted) return true;

  const userId = client.getSafeUserId();
  const { hasSSK } = getSskStorageInfo(userId, session.homeserver);
  if (!hasSSK) {
    if (!status.hasBackup) session.setNeedsFirstTimeSetup(true);
    session.setShowFirstTimeSetup(true);
  } else if (status.hasBackup) {
    if (await attemptAutoVerifyWithStoredSSK(client, userId, session.homeserver)) {
      const verified = await checkBackupStatus(client);
      if (verified.checked) session.setBackupStatus(verified);
    } else session.setShowFirstTimeSetup(true);
  }
  return true;
}
