import type { MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { decodeRecoveryKeyText } from "../restore/recoveryKeyText.ts";
import { readAccountData } from "../secretStorage/accountData.ts";
import { DEFAULT_KEY_TYPE, findKeyId, readStoredSecrets } from "../secretStorage/secretStorage.ts";
import { hasUnsavedBackupCode, readBackupCode } from "./backupCode.ts";

/*
 * A device that another one let in has never seen the backup code. This note in the account tells it that the user has the
 * code; it says nothing of the code itself. A code that only another device keeps counts for nothing: that device may have
 * been cleared, or lost, without the account knowing.
 */

const CODE_NOTE_TYPE = "com.wyndlark.backup_code";

interface CodeNote {
  /** The ID of the key that the code is: a new code makes the note void. */
  key: string;
  /** The user has the code, or the password that stands for it. */
  saved: boolean;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [CODE_NOTE_TYPE]: CodeNote;
  }
}

/** The key whose code the user has saved. */
function readSavedKey(content: unknown): string | undefined {
  return isRecord(content) && content.saved === true && typeof content.key === "string" ? content.key : undefined;
}

/** Whether the user has saved the code of one of these keys, as far as their devices have told. */
export async function isCodeNoted(client: MatrixClient, keyIds: string[]): Promise<boolean> {
  const saved = readSavedKey(await readAccountData(client, CODE_NOTE_TYPE));
  return saved !== undefined && keyIds.includes(saved);
}

/**
 * Notes down what this device knows of the code in force. `saved`: its user has just put it somewhere safe. Never fails;
 * what can't be told now follows at the next start.
 */
export async function noteCode(client: MatrixClient, saved = false): Promise<void> {
  try {
    await writeNote(client, saved);
  } catch (error) {
    console.warn("[Backup] The other devices couldn't be told of the backup code:", error);
  }
}

async function writeNote(client: MatrixClient, saved: boolean): Promise<void> {
  const userId = client.getSafeUserId();
  const kept = await readBackupCode(userId);
  const typed = readKeptData("typedKeyId", userId);
  const savedCode = kept && (saved || kept.saved) ? kept.code : undefined;
  if (!savedCode && !typed) return;
  const stored = await readStoredSecrets(client);
  const key = stored.defaultKeyId;
  const isSaved = typed === key || (savedCode && key === (await findKeyId(stored, decodeRecoveryKeyText(savedCode))));
  if (!key || !isSaved) return;
  await changeAccountData(client, CODE_NOTE_TYPE, (content) =>
    readSavedKey(content) === key ? undefined : { key, saved: true },
  );
}

/** For what couldn't be told when it happened. Asks the server nothing where the account says it already. Never fails. */
export async function catchUpOnCodeNote(client: MatrixClient): Promise<void> {
  const saved = readSavedKey(client.getAccountData(CODE_NOTE_TYPE)?.getContent());
  if (saved && saved === client.getAccountData(DEFAULT_KEY_TYPE)?.getContent().key) return;
  await noteCode(client);
}

/** The user has typed this key's code or password, or it has just come into force. */
export function noteKey(client: MatrixClient, keyId: string): void {
  // Where the app keeps a code that was never saved, nobody has seen it. All others need no warning before a sign-out.
  if (!hasUnsavedBackupCode(client.getSafeUserId())) writeKeptData("typedKeyId", client.getUserId(), keyId);
  void noteCode(client);
}
