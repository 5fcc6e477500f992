import type { MatrixClient } from "matrix-js-sdk";
import type { VerificationRequest } from "matrix-js-sdk/lib/crypto-api/index.js";
import { pause } from "../../app/waiting/pause.ts";

const ATTEMPTS = 5;
const WAIT_STEP_MS = 1200;

/** Asks all other devices of the account to let this one read the chats: nobody can tell which one is at hand. */
export async function requestDeviceApproval(client: MatrixClient): Promise<VerificationRequest> {
  const crypto = client.getCrypto();
  if (!crypto) throw new Error("Encryption is not initialized");
  const userId = client.getUserId();
  if (!userId) throw new Error("Account is not ready yet");

  for (let attempt = 1; ; attempt += 1) {
    try {
      // Brings the own devices up to date as well.
      await crypto.userHasCrossSigningKeys(userId, true);
      return await crypto.requestOwnUserVerification();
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
