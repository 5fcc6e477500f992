/*
 * Opens the backup with one text that may be a recovery code or a password, then lets finishSetup
 * decide where the screen goes. Progress and failure are written to the set-up store, so callers
 * read errorText there instead of catching an error.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { requireClient } from "../../app/client/requireClient.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { translate } from "../../text/translate.ts";
import { storeSskInBrowserBestEffort } from "../rememberedKey.ts";
import { deriveRecoveryKeyFromPassphrase } from "../restore/derivePassphraseKey.ts";
import { isRecoveryKeyText } from "../restore/recoveryKeyText.ts";
import { verifyDeviceWithSecretStorageKey } from "../restore/verifyDevice.ts";
import { finishSetup } from "./finishSetup.ts";
import { restoreErrorText } from "./restoreErrorText.ts";
import { changeSetup, setup } from "./setupStore.ts";

/** Loads the history with what the user has: the backup code or the backup password. */
export async function restoreFromCode(text: string): Promise<void> {
  if (!text.trim()) {
    changeSetup({ errorText: translate("auth.setup.codeRequired") });
    return;
  }
  // While busy is set at the step "restore", the watcher in runSetup ignores new statuses, so
  // finishSetup can set readyKind itself.
  changeSetup({ errorText: "", busy: true });
  try {
    const client = requireClient();
    await (isRecoveryKeyText(text) ? openWithCode(client, text) : openWithPassword(client, text));
    await finishSetup("loaded");
  } catch (error) {
    console.error("[SecureSession] Restore failed:", error);
    changeSetup({ errorText: restoreErrorText(error) });
  }
  // Reached after success and failure alike, because the catch above doesn't throw again.
  changeSetup({ busy: false });
}

/** A password can look like a code by chance. */
async function openWithCode(client: MatrixClient, text: string): Promise<void> {
  try {
    await verifyDeviceWithSecretStorageKey(client, text);
  } catch (error) {
    // If the text fails as a password too, the first error is the one reported, since the text
    // looked like a code.
    await openWithPassword(client, text).catch(() => {
      throw error;
    });
  }
}

async function openWithPassword(client: MatrixClient, password: string): Promise<void> {
  const key = await deriveRecoveryKeyFromPassphrase(client, password);
  await verifyDeviceWithSecretStorageKey(client, key);
  const { userId, homeserver } = useSessionStore.getState();
  // Comes after the verification, so a key that didn't open anything is never remembered. The code
  // path stores nothing here.
  if (setup().remember && userId) {
    await storeSskInBrowserBestEffort(userId, key.encodedPrivateKey, password, homeserver);
  }
}
