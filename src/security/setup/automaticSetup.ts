import type { MatrixClient } from "matrix-js-sdk";
import { requireClient } from "../../app/client/requireClient.ts";
import { isPassingFailure } from "../../app/errors/isPassingFailure.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { pause } from "../../app/waiting/pause.ts";
import { translate } from "../../text/translate.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { isIdentityElsewhere } from "../backup/identityElsewhere.ts";
import { refreshBackupStatus } from "../backup/refreshBackupStatus.ts";
import {
  KeysChangedError,
  setupKeyBackupWithPassphrase,
  withoutAsking,
} from "../backup/setupKeyBackupWithPassphrase.ts";
import { keepBackupCodeSealed } from "../code/backupCode.ts";
import { finishSetup } from "./finishSetup.ts";
import { changeSetup, setup, useSetupStore } from "./setupStore.ts";
import { mayMakeBackup } from "./startOver.ts";

/*
 * An account without a key backup gets one by itself, and this device keeps the code.
 */

const MAX_STEP_ASIDE_MS = 8000;

let lastRun = Promise.resolve();

/** Two at a time would take the account's keys from each other. */
function inTurn(run: () => Promise<void>): Promise<void> {
  lastRun = lastRun.then(run);
  return lastRun;
}

/** What the set-up screen does while it shows the step "auto". */
export const runAutomaticSetup = (): Promise<void> => inTurn(makeBackup);

/** The user can't ask the device that has the account's identity, or doesn't want to. */
export function giveIdentityUp(): void {
  changeSetup({ identityGivenUp: true, errorText: "", step: "auto" });
  void runAutomaticSetup();
}

async function makeBackup(): Promise<void> {
  // An earlier run may have led the screen on.
  if (setup().step !== "auto") return;
  try {
    const client = requireClient();
    const { userId } = useSessionStore.getState();
    if (!userId) throw new Error("Matrix client is not ready yet");
    if (!(await mayMakeBackup(client))) return;
    await setupKeyBackupWithPassphrase(client, undefined, { keepCode: (code) => keepOrShowCode(userId, code) });
    await finishSetup("created");
  } catch (error) {
    if (error instanceof KeysChangedError && setup().step === "auto") {
      // A new account opened on two devices at once: one of them must be the first.
      await pause(Math.random() * MAX_STEP_ASIDE_MS);
      await makeBackup();
      return;
    }
    console.error("[SecureSession] Automatic backup failed:", error);
    const { step } = setup();
    if (step === "auto") changeSetup({ step: "create" });
    if (step === "recovery-key") changeSetup({ step: "create", errorText: translate("auth.setup.createFailed") });
  }
  changeSetup({ busy: false });
}

/** Where this device can't keep the code, nothing goes on before the user has saved it. */
async function keepOrShowCode(userId: string, code: string): Promise<void> {
  if (await keepBackupCodeSealed(userId, code)) return;
  changeSetup({ recoveryCode: code, savedConfirmed: false, codeSaved: false, step: "recovery-key" });
  await new Promise<void>((resolve, reject) => {
    const stop = useSetupStore.subscribe(({ codeSaved, recoveryCode }) => {
      if (codeSaved) resolve();
      else if (recoveryCode !== code) reject(new Error("The set-up was left"));
      else return;
      stop();
    });
  });
}

/**
 * Makes up for a set-up that the page didn't live to finish, or that its user left. Asks nothing and shows nothing:
 * what can't be done that way stays for the set-up screen, to which the settings lead.
 */
export const catchUpOnSetup = (client: MatrixClient, userId: string): Promise<void> =>
  inTurn(async () => {
    const session = useSessionStore.getState();
    const { checked, hasBackup } = await checkBackupStatus(client);
    if (!checked || hasBackup) return;
    try {
      if (await isIdentityElsewhere(client)) return;
      await setupKeyBackupWithPassphrase(client, undefined, {
        async keepCode(code) {
          if (!(await keepBackupCodeSealed(userId, code))) throw new Error("This device can't keep the backup code");
        },
        authorize: withoutAsking,
      });
      session.setShowFirstTimeSetup(false);
      session.setNeedsFirstTimeSetup(false);
      await refreshBackupStatus();
    } catch (error) {
      const reason = error instanceof Error ? (error.cause ?? error) : error;
      // What the server refuses for good needn't be tried at each start.
      if (!isPassingFailure(reason)) session.setNeedsFirstTimeSetup(false);
    }
  });
