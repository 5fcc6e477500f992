import type { MatrixClient } from "matrix-js-sdk";
import { CryptoEvent } from "matrix-js-sdk/lib/crypto-api/index.js";
import { backUpRoomKeys, countRoomKeys } from "../cryptoMachine.ts";
import { checkBackupStatus } from "./checkBackupStatus.ts";

const POLL_MS = 1000;

/** Whether every room key of this device is in the backup; null when that can't be told. */
async function isKeyBackupComplete(client: MatrixClient): Promise<boolean | null> {
  try {
    const counts = await countRoomKeys(client);
    return counts ? counts.total <= counts.backedUp : null;
  } catch {
    return null;
  }
}

/** Waits until everything is backed up. False when it isn't after the time given, or when there is no usable backup. */
export function waitForKeyBackupFlush(client: MatrixClient, timeout: number): Promise<boolean> {
  return new Promise((resolve) => {
    // Until the server has named its backup, the counts may be those of an earlier one.
    let countsHold = false;
    const settle = (complete: boolean) => {
      clearTimeout(timer);
      clearInterval(poll);
      client.off(CryptoEvent.KeyBackupSessionsRemaining, check);
      resolve(complete);
    };
    const check = async () => {
      if (countsHold && (await isKeyBackupComplete(client))) settle(true);
    };
    client.on(CryptoEvent.KeyBackupSessionsRemaining, check);
    const timer = setTimeout(() => settle(false), timeout);
    const poll = setInterval(check, POLL_MS);
    const backUp = async () => {
      const { hasBackup } = await checkBackupStatus(client);
      // A device that never loaded the history adds nothing to the backup.
      countsHold = hasBackup && Boolean(await client.getCrypto()?.getActiveSessionBackupVersion());
      if (!countsHold) {
        settle(false);
        return;
      }
      // After a failure the SDK goes on trying, for as long as there is time.
      await backUpRoomKeys(client).catch(() => undefined);
      await check();
    };
    void backUp();
  });
}
