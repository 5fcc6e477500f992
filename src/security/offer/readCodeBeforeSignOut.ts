import { getClient } from "../../app/client/clientState.ts";
import { withTimeout } from "../../app/withTimeout.ts";
import { readBackupCode } from "../code/backupCode.ts";
import { readCurrentBackupCode } from "../code/keptBackupCode.ts";

const LOOK_UP_MS = 8000;

/**
 * The kept backup code, for a user who is about to lose it with the rest of this device's data. While the server can't
 * tell whether it still opens the backup, one that may be outdated is better than none.
 */
export async function readCodeBeforeSignOut(userId: string): Promise<string | null> {
  const client = getClient();
  const lookUp = client ? readCurrentBackupCode(client, userId) : Promise.resolve(null);
  const current = await withTimeout(lookUp, LOOK_UP_MS, "Checking the backup code").catch(() => null);
  const kept = current ?? (await readBackupCode(userId));
  return kept?.code ?? null;
}
