/*
 * Makes a backup from the password form and takes the user on once the code is saved. The steps
 * talk through the set-up store: startResetForm prepares the form, createBackupFromForm puts the
 * new code there and opens the code screen, and saveCodeAndContinue ends that screen. The last one
 * also serves the automatic set-up, which it recognises by the empty passphrase.
 */
import { requireClient } from "../../app/client/requireClient.ts";
import { PasswordCheckCancelled } from "../../app/session/passwordCheck/passwordCheckStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { translate } from "../../text/translate.ts";
import { backupFailureText } from "../backup/backupFailureText.ts";
import { setupKeyBackupWithPassphrase } from "../backup/setupKeyBackupWithPassphrase.ts";
import { storeSskInBrowserBestEffort } from "../rememberedKey.ts";
import { finishSetup } from "./finishSetup.ts";
import { changeSetup, setup } from "./setupStore.ts";
import { mayMakeBackup } from "./startOver.ts";

export const MIN_BACKUP_PASSWORD = 8;

/**
 * Empties what an earlier attempt left behind, so an old code or tick can't show up beside the new
 * backup. resetMode is what later makes createBackupFromForm replace the existing backup.
 */
export function startResetForm(): void {
  changeSetup({
    errorText: "",
    passphrase: "",
    confirmation: "",
    recoveryCode: "",
    savedConfirmed: false,
    remember: true,
    resetMode: true,
    resetConfirmOpen: false,
    step: "create",
  });
}

/** Makes a backup under the password in the form, and shows its code. */
export async function createBackupFromForm(): Promise<void> {
  const { passphrase, confirmation } = setup();
  // Seven characters are refused and eight pass; spaces count, as nothing is trimmed.
  if (passphrase.length < MIN_BACKUP_PASSWORD) {
    changeSetup({ errorText: translate("auth.setup.passwordTooShort") });
    return;
  }
  if (passphrase !== confirmation) {
    changeSetup({ errorText: translate("auth.setup.passwordsDiffer") });
    return;
  }
  changeSetup({ errorText: "", busy: true });
  try {
    const client = requireClient();
    const { resetMode } = setup();
    // A reset skips mayMakeBackup, because the user has already confirmed it. Otherwise a false
    // answer makes no backup, and only busy is cleared.
    if (resetMode || (await mayMakeBackup(client))) {
      const options = { replaceBackup: resetMode };
      const { recoveryKey } = await setupKeyBackupWithPassphrase(client, passphrase, options);
      changeSetup({ recoveryCode: recoveryKey, step: "recovery-key" });
    }
  } catch (error) {
    console.error("[SecureSession] Backup setup failed:", error);
    // Closing the password check is the user's own choice, so the form stays as it was, without an
    // error.
    if (!(error instanceof PasswordCheckCancelled)) {
      changeSetup({ errorText: backupFailureText(error, translate("auth.setup.createFailed")) });
    }
  }
  changeSetup({ busy: false });
}

/** The user has the new code: the chats can open. */
export async function saveCodeAndContinue(): Promise<void> {
  const { remember, passphrase, recoveryCode } = setup();
  changeSetup({ errorText: "", busy: true });
  if (!passphrase) {
    // The automatic set-up has waited for this, and goes on.
    changeSetup({ codeSaved: true });
    // busy stays true on purpose: keepOrShowCode sees codeSaved and resolves, and makeBackup then
    // finishes the set-up and clears busy itself.
    return;
  }
  try {
    const { userId, homeserver } = useSessionStore.getState();
    if (!userId || !homeserver) throw new Error("Missing account information");
    // Awaited before finishSetup, so the key is dealt with before the set-up ends. With the switch
    // off, nothing is stored here.
    if (remember) await storeSskInBrowserBestEffort(userId, recoveryCode, passphrase, homeserver);
    await finishSetup("created");
  } catch (error) {
    console.error("[SecureSession] Recovery key save failed:", error);
    changeSetup({ errorText: translate("auth.setup.saveFailed") });
  }
  changeSetup({ busy: false });
}
