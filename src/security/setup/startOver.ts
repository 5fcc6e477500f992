import type { MatrixClient } from "matrix-js-sdk";
import type { BackupStatus } from "../../app/session/backupStatus.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { isIdentityElsewhere } from "../backup/identityElsewhere.ts";
import { changeSetup, setup } from "./setupStore.ts";

/** Leads the set-up on from what the server says, whatever the screen shows. */
export function startOver(status: BackupStatus): void {
  changeSetup({ step: "checking", passphrase: "", confirmation: "" });
  useSessionStore.getState().setBackupStatus(status);
}

/**
 * Whether the account really has no backup, asked right before it gets one: the status may be old by now, and another
 * device may have made one. If it isn't sure, the set-up starts over. Where another device has the account's identity, that
 * one is asked first.
 */
export async function mayMakeBackup(client: MatrixClient): Promise<boolean> {
  const status = await checkBackupStatus(client);
  if (!status.checked || status.hasBackup) {
    startOver(status);
    return false;
  }
  if (setup().identityGivenUp || !(await isIdentityElsewhere(client))) return true;
  changeSetup({ step: "restore", passphrase: "", confirmation: "" });
  return false;
}
