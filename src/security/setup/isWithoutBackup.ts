import type { MatrixClient } from "matrix-js-sdk";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { changeSetup } from "./setupStore.ts";

/**
 * Whether the account really has no backup, asked right before it gets one: the status may be old by now, and another
 * device may have made one. If it isn't sure, the set-up starts over from what the server says.
 */
export async function isWithoutBackup(client: MatrixClient): Promise<boolean> {
  const status = await checkBackupStatus(client);
  if (status.checked && !status.hasBackup) return true;
  changeSetup({ step: "checking", passphrase: "", confirmation: "" });
  useSessionStore.getState().setBackupStatus(status);
  return false;
}
