import type { MatrixClient } from "matrix-js-sdk";
import { CryptoEvent } from "matrix-js-sdk/lib/crypto-api/index.js";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { catchUpOnCodeNote } from "../code/codeNote.ts";
import { getSskStorageInfo } from "../rememberedKey.ts";
import { attemptAutoVerifyWithStoredSSK } from "../restore/autoVerify.ts";
import { catchUpOnSetup } from "../setup/automaticSetup.ts";
import { checkBackupStatus } from "./checkBackupStatus.ts";
import { watchOwedWithdrawal } from "./owedWithdrawal.ts";
import { refreshBackupStatus } from "./refreshBackupStatus.ts";

/**
 * Finds out whether this device can read the account's history, and marks the set-up as needed where it can't.
 * Answers false when the server couldn't tell: then nothing may be concluded, least of all that there is no backup.
 */
export async function checkBackup(client: MatrixClient): Promise<boolean> {
  const session = useSessionStore.getState();
  const status = await checkBackupStatus(client);
  if (!status.checked) return false;
  // Another device may replace the backup at any time, or send its key late.
  client.on(CryptoEvent.KeyBackupStatus, () => void refreshBackupStatus());
  watchOwedWithdrawal(client);
  void catchUpOnCodeNote(client);
  // Somebody else may have looked, and set a backup up, in the meantime.
  if (getClient() !== client || useSessionStore.getState().backupStatus !== session.backupStatus) return true;
  session.setBackupStatus(status);
  if (session.needsFirstTimeSetup === false || status.isTrusted) return true;

  const userId = client.getSafeUserId();
  if (!status.hasBackup && !useSessionStore.getState().loginSetupActive) void catchUpOnSetup(client, userId);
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
