import type { MatrixClient } from "matrix-js-sdk";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import { pause } from "../../app/waiting/pause.ts";
import { type IdentityKeys, importIdentityKeys } from "../cryptoMachine.ts";

const ATTEMPTS = 3;
const NOT_READY = ["importCrossSigningKeys", "No public identity found", "/keys/query"];

/** The keys can only be imported beside the public identity, which a fresh device must first get from the server. */
async function waitForOwnIdentity(crypto: CryptoApi, userId: string): Promise<void> {
  for (let check = 1; check <= ATTEMPTS; check += 1) {
    if (await crypto.userHasCrossSigningKeys(userId, true).catch(() => false)) return;
    await pause(1000 * check);
  }
}

async function importOnce(client: MatrixClient, crypto: CryptoApi, keys: IdentityKeys): Promise<void> {
  const status = await importIdentityKeys(client, keys);
  if (!status.hasMaster || !status.hasSelfSigning) throw new Error("importCrossSigningKeys failed to import the keys");
  const deviceId = client.getDeviceId();
  if (deviceId) await crypto.crossSignDevice(deviceId);
}

/** Whether keys were refused because the account has got another identity since. */
export const isReplacedIdentity = (error: unknown): boolean => String(error).includes("doesn't match");

/** Makes this device one of the account's trusted ones, with the identity's private keys. */
export async function importCrossSigningWithRetry(
  client: MatrixClient,
  crypto: CryptoApi,
  userId: string,
  keys: IdentityKeys,
): Promise<void> {
  for (let attempt = 1; ; attempt += 1) {
    await waitForOwnIdentity(crypto, userId);
    try {
      await importOnce(client, crypto, keys);
      return;
    } catch (error) {
      const isNotReady = NOT_READY.some((sign) => String(error).includes(sign));
      if (!isNotReady || attempt === ATTEMPTS) throw error;
      await pause(1000 * attempt);
    }
  }
}
