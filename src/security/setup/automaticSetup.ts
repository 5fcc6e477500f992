import type { MatrixClient } from "matrix-js-sdk";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { setupKeyBackupWithPassphrase } from "../backup/setupKeyBackupWithPassphrase.ts";
import { keepBackupCodeSealed } from "../code/backupCode.ts";
import { finishSetup } from "./finishSetup.ts";
import { requireClient } from "./requireClient.ts";
import { changeSetup, setup } from "./setupStore.ts";

let running: Promise<void> | undefined;

/** Gives an account without a key backup one, with nothing asked; the device keeps the code. Never two at a time. */
export async function runAutomaticSetup(): Promise<void> {
  running ??= makeBackup().finally(() => {
    running = undefined;
  });
  await running;
}

async function makeBackup(): Promise<void> {
  try {
    const client = requireClient();
    const { userId, setBackupStatus } = useSessionStore.getState();
    if (!userId) throw new Error("Matrix client is not ready yet");

    // The status may be old by now, and what follows is for an account that really has no backup.
    const status = await checkBackupStatus(client);
    if (!status.checked || status.hasBackup) {
      changeSetup({ step: "checking" });
      setBackupStatus(status);
      return;
    }
    const unkeptCode = await makeAndKeep(client, userId);
    if (unkeptCode) changeSetup({ recoveryCode: unkeptCode, step: "recovery-key" });
    else await finishSetup("created");
  } catch (error) {
    console.error("[SecureSession] Automatic backup failed:", error);
    if (setup().step === "auto") changeSetup({ step: "create" });
  }
}

/** Gives the new code when this device can't keep it. */
async function makeAndKeep(client: MatrixClient, userId: string): Promise<string | undefined> {
  let kept = false;
  const keepCode = async (code: string) => {
    kept = await keepBackupCodeSealed(userId, code);
  };
  const { recoveryKey } = await setupKeyBackupWithPassphrase(client, undefined, keepCode);
  return kept ? undefined : recoveryKey;
}
