/*
 * Fetches the saved code from the native password manager or the browser's, and passes it on to
 * restoreFromCode. Every outcome without a usable entry ends in the store, as a flag for a wrong
 * entry or as the opened form.
 */
import { readPasswordNatively } from "../../app/native/nativePasswords.ts";
import { hasPasswordManager } from "../../app/platform.ts";
import { BACKUP_CODE_ENTRY_NAME } from "../code/backupCodeNames.ts";
import { hasBrowserPasswords, readBrowserPassword } from "../code/browserPasswords.ts";
import { restoreFromCode } from "./restoreFromCode.ts";
import { changeSetup } from "./setupStore.ts";

type Picked = { password: string } | { otherEntry: true } | undefined;

async function pickSavedCode(): Promise<Picked> {
  if (hasPasswordManager) return readPasswordNatively(BACKUP_CODE_ENTRY_NAME);
  if (!hasBrowserPasswords()) return undefined;
  const password = await readBrowserPassword(BACKUP_CODE_ENTRY_NAME);
  // An empty password counts as nothing picked, so the form opens.
  return password ? { password } : undefined;
}

/** Takes the backup code out of the user's password manager. Where there is none to ask, the user types it. */
export async function restoreFromSavedCode(): Promise<void> {
  changeSetup({ errorText: "", otherEntryPicked: false });
  // A picker that fails is treated like one that gave nothing.
  const picked = await pickSavedCode().catch(() => undefined);
  if (picked && "otherEntry" in picked) {
    changeSetup({ otherEntryPicked: true });
  } else if (picked) {
    // Puts the code into the form's field first, so it is still there if the restore fails.
    changeSetup({ passphrase: picked.password });
    await restoreFromCode(picked.password);
  } else {
    changeSetup({ enterFormOpen: true });
  }
}
