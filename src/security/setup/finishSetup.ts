import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { changeSetup, type SetupState } from "./setupStore.ts";

/** Asks the server again; a failed look-up changes nothing. */
export async function refreshBackupStatus(): Promise<void> {
  const client = getClient();
  if (!client) return;
  const status = await checkBackupStatus(client);
  if (status.checked && getClient() === client) useSessionStore.getState().setBackupStatus(status);
}

/** Ends every way through the set-up that worked. */
export async function finishSetup(readyKind: SetupState["readyKind"]): Promise<void> {
  useSessionStore.getState().setNeedsFirstTimeSetup(false);
  await refreshBackupStatus();
  changeSetup({ readyKind, step: "ready", readyToLeave: true });
}
