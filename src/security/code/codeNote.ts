import type { MatrixClient } from "matrix-js-sdk";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { readKeptData, writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { decodeRecoveryKeyText } from "../restore/recoveryKeyText.ts";
import { readAccountData } from "../secretStorage/accountData.ts";
import { DEFAULT_KEY_TYPE, findKeyId, readStoredSecrets } from "../secretStorage/secretStorage.ts";
import { hasUnsavedBackupCode, readBackupCode } from "./backupCode.ts";

/*
 * A device that another one let in has never seen the backup code. This note in the account tells it whether the code is
 * safe; it says nothing of the code itself.
 */

const CODE_NOTE_TYPE = "com.wyndlark.backup_code";

interface CodeNote {
  /** The ID of the key that the code is: a new code makes the note void. */
  key: string;
  /** The user has the code, or the password that stands for it. */
  saved: boolean;
  /** The device that keeps the code. */
  heldBy?: string;
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface AccountDataEvents {
    [CODE_NOTE_TYPE]: CodeNote;
  }
}

function readNote(content: unknown): CodeNote | undefined {
  if (!isRecord(content) || typeof content.key !== "string") return undefined;
  const heldBy = typeof content.heldBy === "string" ? content.heldBy : undefined;
  return { key: content.key, saved: content.saved === true, heldBy };
}

/** Where the code of one of these keys is, as far as the user's other devices have told. */
export async function findNotedCode(client: MatrixClient, keyIds: string[]): Promise<"user" | "device" | undefined> {
  const note = readNote(await readAccountData(client, CODE_NOTE_TYPE));
  if (!note || !keyIds.includes(note.key)) return undefined;
  if (note.saved) return "user";
  if (!note.heldBy || note.heldBy === client.getDeviceId()) return undefined;
  // A device takes its code along when it is signed out.
  const { devices } = await client.getDevices();
  return devices.some(({ device_id }) => device_id === note.heldBy) ? "device" : undefined;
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
  if (!kept && !typed) return;
  const stored = await readStoredSecrets(client);
  const key = stored.defaultKeyId;
  const isKept = kept && key === (await findKeyId(stored, decodeRecoveryKeyText(kept.code)));
  if (!key || (!isKept && typed !== key)) return;

  await changeAccountData(client, CODE_NOTE_TYPE, (content) => {
    const before = readNote(content);
    const known = before?.key === key ? before : undefined;
    const note: CodeNote = {
      key,
      saved: known?.saved || typed === key || Boolean(isKept && (saved || kept.saved)),
      heldBy: isKept ? (client.getDeviceId() ?? undefined) : known?.heldBy,
    };
    return note.saved === known?.saved && note.heldBy === known.heldBy ? undefined : note;
  });
}

/** For what couldn't be told when it happened. Asks the server nothing where the account says it already. Never fails. */
export async function catchUpOnCodeNote(client: MatrixClient): Promise<void> {
  const note = readNote(client.getAccountData(CODE_NOTE_TYPE)?.getContent());
  const isCurrent = note?.key === client.getAccountData(DEFAULT_KEY_TYPE)?.getContent().key;
  const isHeldHere = note?.heldBy === client.getDeviceId() && hasUnsavedBackupCode(client.getSafeUserId());
  if (note && isCurrent && (note.saved || isHeldHere)) return;
  await noteCode(client);
}

/** The user has typed this key's code or password, or it has just come into force. */
export function noteKey(client: MatrixClient, keyId: string): void {
  // Where the app keeps a code that was never saved, nobody has seen it. All others need no warning before a sign-out.
  if (!hasUnsavedBackupCode(client.getSafeUserId())) writeKeptData("typedKeyId", client.getUserId(), keyId);
  void noteCode(client);
}
