import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "./checkBackupStatus.ts";

/** Asks the server again, and answers whether it could tell; a failed look-up changes nothing. */
export async function refreshBackupStatus(): Promise<boolean> {
  const client = getClient();
  const status = client && (await checkBackupStatus(client));
  if (!status?.checked || getClient() !== client) return false;
  useSessionStore.getState().setBackupStatus(status);
  return true;
}
