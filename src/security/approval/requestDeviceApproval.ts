import type { MatrixClient } from "matrix-js-sdk";
import type { CryptoApi, VerificationRequest } from "matrix-js-sdk/lib/crypto-api/index.js";
import { pause } from "../../app/waiting/pause.ts";
import { findApproverDevices } from "./approverDevices.ts";

const ATTEMPTS = 5;
const WAIT_STEP_MS = 1200;

/** Asks one of the account's other devices to let this one read the chats, or all of them when none can be asked alone. */
export async function requestDeviceApproval(client: MatrixClient): Promise<VerificationRequest> {
  const crypto = client.getCrypto();
  if (!crypto) throw new Error("Encryption is not initialized");
  const userId = client.getUserId();
  if (!userId) throw new Error("Account is not ready yet");

  for (let attempt = 1; ; attempt += 1) {
    try {
      return await askOnce(client, crypto, userId);
    } catch (error) {
      // Right after a sign-in, this device may not know its own account's keys yet.
      const isNotReady = /no existing cross-signing key|pending/i.test(String(error));
      if (!isNotReady || attempt === ATTEMPTS) throw error;
      console.warn(
        `[DeviceApproval] Own identity not ready for approval request (attempt ${attempt}/${ATTEMPTS}), retrying...`,
      );
      await pause(WAIT_STEP_MS * attempt);
    }
  }
}

async function askOnce(client: MatrixClient, crypto: CryptoApi, userId: string): Promise<VerificationRequest> {
  // Brings the own devices up to date as well.
  await crypto.userHasCrossSigningKeys(userId, true);
  const approvers = await findApproverDevices(client).catch((error: unknown) => {
    console.warn("[DeviceApproval] Could not load own devices:", error);
    return [];
  });
  for (const { device_id: deviceId } of approvers) {
    try {
      return await crypto.requestDeviceVerification(userId, deviceId);
    } catch (error) {
      console.warn(`[DeviceApproval] Could not request approval from ${deviceId}, trying another device...`, error);
    }
  }
  return crypto.requestOwnUserVerification();
}
