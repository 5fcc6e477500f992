import type { MatrixClient } from "matrix-js-sdk";
import type { BackupStatus } from "../../app/session/backupStatus.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { changeSetup } from "./setupStore.ts";

/** Leads the set-up on from what the server says, whatever the screen shows. */
export function startOver(status: BackupStatus): void {
  changeSetup({ step: "checking", passphrase: "", confirmation: "" });
  useSessionStore.getState().setBackupStatus(status);
}

/**
 * Whether the account really has no backup, asked right before it gets one: the status may be old by now, and another
 * device may have made one. If it isn't sure, the set-up starts over.
 */
export async function isWithoutBackup(client: MatrixClient): Promise<boolean> {
  const status = await checkBackupStatus(client);
  if (status.checked && !status.hasBackup) return true;
  startOver(status);
  return false;
}
