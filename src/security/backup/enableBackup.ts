import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";

/** Begins to back this device's keys up. The SDK gives up at the first lost answer, and doesn't ask again by itself. */
export async function enableBackup(crypto: CryptoApi): Promise<void> {
  await repeatPassing(async () => {
    const isOn = (await crypto.checkKeyBackupAndEnable()) && (await crypto.getActiveSessionBackupVersion());
    if (!isOn) throw new Error("The key backup can't be reached");
  });
}
