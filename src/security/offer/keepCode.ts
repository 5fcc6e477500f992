import { savePasswordNatively } from "../../app/native/nativePasswords.ts";
import { hasPasswordManager } from "../../app/platform.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { translate } from "../../text/translate.ts";
import { saveBackupCodeFile } from "../code/backupCodeFile.ts";
import { BACKUP_CODE_ENTRY_NAME } from "../code/backupCodeNames.ts";
import { hasBrowserPasswords, saveBrowserPassword } from "../code/browserPasswords.ts";

/** "save": with the passwords of the phone or the browser. */
export type WayToKeep = "save" | "copy" | "download";

export const canSaveCode = (): boolean => hasPasswordManager || hasBrowserPasswords();

/** How it went, in words for the user: one of the two, or none when they changed their mind. */
export interface KeepOutcome {
  note?: string;
  failure?: string;
  /** The browser never tells whether it keeps the code, or has even shown its user the question. */
  uncertain?: boolean;
}

/** Puts the backup code where its user finds it again. Never fails. */
export function keepCode(way: WayToKeep, code: string): Promise<KeepOutcome> {
  if (way === "copy") return copy(code);
  if (way === "download") return download(code);
  return hasPasswordManager ? saveOnPhone(code) : saveInBrowser(code);
}

async function saveOnPhone(code: string): Promise<KeepOutcome> {
  try {
    await savePasswordNatively(BACKUP_CODE_ENTRY_NAME, code);
    return { note: translate("chats.backup.savedToPasswords", { name: BACKUP_CODE_ENTRY_NAME }) };
  } catch (error) {
    if (isRecord(error) && error.code === "CANCELLED") return {};
    return { failure: translate("chats.backup.phoneRefused") };
  }
}

async function saveInBrowser(code: string): Promise<KeepOutcome> {
  try {
    await saveBrowserPassword(BACKUP_CODE_ENTRY_NAME, code);
    return { note: translate("chats.backup.browserAsked", { name: BACKUP_CODE_ENTRY_NAME }), uncertain: true };
  } catch {
    return { failure: translate("chats.backup.browserRefused") };
  }
}

async function copy(code: string): Promise<KeepOutcome> {
  try {
    await navigator.clipboard.writeText(code);
    return { note: translate("chats.backup.copied") };
  } catch {
    return { failure: translate("chats.backup.copyFailed") };
  }
}

async function download(code: string): Promise<KeepOutcome> {
  try {
    await saveBackupCodeFile(translate("chats.backup.fileText", { code }));
    return { note: translate("chats.backup.downloadStarted") };
  } catch {
    return { failure: translate("chats.backup.fileFailed") };
  }
}
