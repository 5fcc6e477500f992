import type { MatrixClient } from "matrix-js-sdk";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import type { UIAuthCallback } from "matrix-js-sdk/lib/interactive-auth.js";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";
import { importCrossSigningWithRetry } from "../restore/importIdentity.ts";
import { createIdentity, exportIdentityKeys, type IdentityKeys } from "../cryptoMachine.ts";

/** The keys by which the account's devices, and other people, know that a device is the account's own. */
interface AccountIdentity {
  keys: Required<IdentityKeys>;
  /** Makes the identity the account's and this device a part of it. The server may want the account's password. */
  publish(authorize: UIAuthCallback<void>): Promise<void>;
}

/** The account's identity if this device holds all of it, else a new one. */
export async function accountIdentity(client: MatrixClient, crypto: CryptoApi): Promise<AccountIdentity> {
  return (await publishedIdentity(client, crypto)) ?? (await newIdentity(client, crypto));
}

/** Whether the identity that this device holds is the account's. */
export async function holdsPublishedIdentity(client: MatrixClient): Promise<boolean> {
  const crypto = client.getCrypto();
  return Boolean(crypto && (await publishedIdentity(client, crypto)));
}

/** What this device holds counts only if it is what the server shows to everybody: an upload may have failed earlier. */
async function publishedIdentity(client: MatrixClient, crypto: CryptoApi): Promise<AccountIdentity | undefined> {
  const userId = client.getSafeUserId();
  const [keys, publicKey] = await Promise.all([exportIdentityKeys(client), crypto.getCrossSigningKeyId()]);
  if (!keys || !publicKey) return undefined;
  const published = await repeatPassing(() => client.downloadKeysForUsers([userId]));
  if (!Object.values(published.master_keys?.[userId]?.keys ?? {}).includes(publicKey)) return undefined;
  return { keys, publish: () => crypto.crossSignDevice(client.getDeviceId() ?? "") };
}

async function newIdentity(client: MatrixClient, crypto: CryptoApi): Promise<AccountIdentity> {
  const created = await createIdentity(client);
  const keys = await exportIdentityKeys(client);
  if (!keys) throw new Error("The new identity has no keys");
  const publish = async (authorize: UIAuthCallback<void>) => {
    await created.publish(authorize);
    if (await publishedIdentity(client, crypto)) return;
    // The user took their time over the password, and the crypto module looked the account up meanwhile: whatever the
    // server doesn't show yet, it drops.
    await importCrossSigningWithRetry(client, crypto, client.getSafeUserId(), keys);
  };
  return { keys, publish };
}
