import type { MatrixClient } from "matrix-js-sdk";
import { getStartUnderWay } from "../../app/client/clientState.ts";
import { requireClient } from "../../app/client/requireClient.ts";
import { readKeptData } from "../../app/storage/keptUserData.ts";
import { withTimeout } from "../../app/waiting/withTimeout.ts";
import { hasUnsavedBackupCode } from "../code/backupCode.ts";
import { isCodeNoted } from "../code/codeNote.ts";
import { checkKeptCode } from "../code/keptBackupCode.ts";
import { countRoomKeys } from "../cryptoMachine.ts";
import { readStoredSecrets } from "../secretStorage/secretStorage.ts";
import { type BackupInfo, fetchBackupInfo } from "./fetchBackupInfo.ts";
import { keysOfBackup } from "./opensBackup.ts";
import { refreshBackupStatus } from "./refreshBackupStatus.ts";
import { waitForKeyBackupFlush } from "./waitForKeyBackupFlush.ts";

const ASK_MS = 6000;
const UPLOAD_MS = 4000;

/** What a sign-out would leave of the history. */
export interface SignOutVerdict {
  /** "locked-out": the account has a backup, and this device can't add to it. "behind": it hasn't yet. */
  keys: "backed-up" | "no-backup" | "locked-out" | "behind" | "unchecked";
  /** What opens the backup afterwards, as far as this device and the account know. */
  wayIn: "password" | "code" | "unsaved-code" | "none";
}

/** Asks the server, for a few seconds at most: what the page remembers may be hours old. Never fails. */
export async function judgeSignOut(userId: string): Promise<SignOutVerdict> {
  try {
    return await withTimeout(askServer(userId), ASK_MS, "Checking the backup");
  } catch (error) {
    console.warn("[Backup] Could not check the backup before the sign-out:", error);
  }
  return { keys: "unchecked", wayIn: hasUnsavedBackupCode(userId) ? "unsaved-code" : "none" };
}

async function askServer(userId: string): Promise<SignOutVerdict> {
  // A client that is still starting has no keys to look at.
  const client = (await getStartUnderWay()) ?? requireClient();
  // The settings behind the question are to say the same as it does.
  void refreshBackupStatus();
  const backup = await fetchBackupInfo(client);
  if (!backup) return { keys: "no-backup", wayIn: "none" };
  const [keys, wayIn] = await Promise.all([judgeKeys(client, backup), findWayIn(client, userId, backup)]);
  return { keys, wayIn };
}

export async function judgeKeys(client: MatrixClient, backup: BackupInfo): Promise<SignOutVerdict["keys"]> {
  const trust = await client.getCrypto()?.isKeyBackupTrusted(backup);
  if (!trust) return "unchecked";
  // What such a device counts as backed up lies in an earlier backup.
  if (!trust.matchesDecryptionKey) return (await countRoomKeys(client))?.total === 0 ? "backed-up" : "locked-out";
  return (await waitForKeyBackupFlush(client, UPLOAD_MS)) ? "backed-up" : "behind";
}

export async function findWayIn(
  client: MatrixClient,
  userId: string,
  backup: BackupInfo,
): Promise<SignOutVerdict["wayIn"]> {
  const hasCode = Boolean(await checkKeptCode(client, userId));
  const stored = await readStoredSecrets(client);
  const keyIds = keysOfBackup(stored, backup);
  if (keyIds.some((id) => id === stored.defaultKeyId && stored.keys.get(id)?.passphrase)) return "password";
  if (hasCode) return hasUnsavedBackupCode(userId) ? "unsaved-code" : "code";
  const typed = readKeptData("typedKeyId", userId);
  if (keyIds.some((id) => id === typed)) return "code";
  return (await isCodeNoted(client, keyIds)) ? "code" : "none";
}
