import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "./checkBackupStatus.ts";

/** Asks the server again; a failed look-up changes nothing. */
export async function refreshBackupStatus(): Promise<void> {
  const client = getClient();
  if (!client) return;
  const status = await checkBackupStatus(client);
  if (status.checked && getClient() === client) useSessionStore.getState().setBackupStatus(status);
}
