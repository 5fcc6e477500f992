import type { MatrixClient } from "matrix-js-sdk";
import { CryptoEvent } from "matrix-js-sdk/lib/crypto-api/index.js";
import { backUpRoomKeys, countRoomKeys } from "../cryptoMachine.ts";

const POLL_MS = 1000;

/** Whether every room key of this device is in the backup; null when that can't be told. */
export async function isKeyBackupComplete(client: MatrixClient): Promise<boolean | null> {
  try {
    const counts = await countRoomKeys(client);
    return counts ? counts.total <= counts.backedUp : null;
  } catch {
    return null;
  }
}

/** Waits until everything is backed up. False when it isn't after the time given, or when there is no usable backup. */
export function waitForKeyBackupFlush(client: MatrixClient, timeout: number): Promise<boolean> {
  const crypto = client.getCrypto();
  if (!crypto) return Promise.resolve(false);
  return new Promise((resolve) => {
    const settle = (complete: boolean) => {
      clearTimeout(timer);
      clearInterval(poll);
      client.off(CryptoEvent.KeyBackupSessionsRemaining, onRemaining);
      resolve(complete);
    };
    const onRemaining = (remaining: number) => {
      if (remaining === 0) settle(true);
    };
    const check = async () => {
      if (await isKeyBackupComplete(client)) settle(true);
    };
    client.on(CryptoEvent.KeyBackupSessionsRemaining, onRemaining);
    const timer = setTimeout(() => settle(false), timeout);
    const poll = setInterval(check, POLL_MS);
    const backUp = async () => {
      if (!(await crypto.checkKeyBackupAndEnable().catch(() => null))) {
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
