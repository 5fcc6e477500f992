/*
 * Turns a recovery code or a derived key into a device that can read the history. The key is first
 * matched to one of the account's secret storage keys, then opens the identity's private keys and
 * the backup's key, and only then are the room keys downloaded. Each step relies on the one
 * before, and a failure in any of them leaves through the exported function as one error with a
 * text for the user. The whole flow runs inside withSubtleCrypto, so the steps can count on
 * SubtleCrypto on plain HTTP pages too.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { decodeBase64 } from "matrix-js-sdk/lib/base64.js";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";
import { enableBackup } from "../backup/enableBackup.ts";
import { fetchBackupInfo } from "../backup/fetchBackupInfo.ts";
import { isKeyOfBackup } from "../backup/opensBackup.ts";
import { noteKey } from "../code/codeNote.ts";
import { exportIdentityKeys } from "../cryptoMachine.ts";
import { withSubtleCrypto } from "../plainHttp/installFallbackSubtleCrypto.ts";
import {
  BACKUP_SECRET,
  findKeyId,
  openSecret,
  readStoredSecrets,
  type SecretName,
} from "../secretStorage/secretStorage.ts";
import { buildCryptoDiagnostic } from "./cryptoDiagnostic.ts";
import type { DerivedSecretStorageKey } from "./derivePassphraseKey.ts";
import { importCrossSigningWithRetry, isReplacedIdentity } from "./importIdentity.ts";
import { decodeRecoveryKeyText } from "./recoveryKeyText.ts";
import { restoreRoomKeys } from "./restoreRoomKeys.ts";
import { retryOnIosSafari } from "./retryOnIosSafari.ts";
import { NO_BACKUP_KEY, verifyErrorText } from "./verifyErrorText.ts";

type OpenSecret = (name: SecretName) => Promise<string | undefined>;

const NOT_TRUSTED = "Recovery key was accepted, but message backup is still not trusted on this device.";

/** With the account's backup code, or the key of its backup password, makes this device able to read the whole history. */
export async function verifyDeviceWithSecretStorageKey(
  client: MatrixClient,
  key: string | DerivedSecretStorageKey,
): Promise<void> {
  // The diagnostic is gathered after the flow has ended, when a temporary SubtleCrypto is already
  // gone again. The original error stays reachable as the cause.
  try {
    await withSubtleCrypto(() => verifyDevice(client, key));
  } catch (error) {
    console.error("[Backup] Device verification failed:", error);
    throw new Error(verifyErrorText(error, await buildCryptoDiagnostic(client)), { cause: error });
  }
}

async function verifyDevice(client: MatrixClient, key: string | DerivedSecretStorageKey): Promise<void> {
  const crypto = client.getCrypto();
  if (!crypto) throw new Error("Encryption is not initialized");
  // Text that is no recovery key fails here, before anything is read from the account.
  const privateKey = typeof key === "string" ? decodeRecoveryKeyText(key) : key.privateKey;
  const stored = await readStoredSecrets(client);
  if (stored.keys.size === 0) throw new Error("No secret storage key on this account");
  // An account can hold several keys, and secrets are encrypted for a certain one, so its id is
  // needed to open them.
  const keyId = await findKeyId(stored, privateKey);
  if (!keyId) throw new Error("The secret storage key is incorrect");

  const open: OpenSecret = (name) => openSecret(stored, name, keyId, privateKey);
  // openBackup has to come before restoreRoomKeys, as it hands over the key that decrypts the
  // downloaded room keys. The key is noted only once both the identity and the backup have
  // accepted it.
  await joinIdentity(client, crypto, open);
  await openBackup(client, crypto, open);
  noteKey(client, keyId);
  await restoreRoomKeys(crypto);

  // Only a warning, because joinIdentity also returns normally when the account has a new
  // identity, and the history is readable even then.
  if (!(await isDeviceVerified(client, crypto)))
    console.warn("[Backup] The backup is open, the device not yet verified");
  const info = await repeatPassing(() => fetchBackupInfo(client));
  // A backup that is gone by now passes, whereas openBackup fails without one.
  if (info && !(await crypto.isKeyBackupTrusted(info)).matchesDecryptionKey) throw new Error(NOT_TRUSTED);
}

async function isDeviceVerified(client: MatrixClient, crypto: CryptoApi): Promise<boolean> {
  const deviceId = client.getDeviceId();
  if (!deviceId) return false;
  // A status that can't be read counts as not verified, so joinIdentity imports the keys rather
  // than skipping them.
  const status = await crypto.getDeviceVerificationStatus(client.getSafeUserId(), deviceId).catch(() => null);
  return status?.crossSigningVerified ?? false;
}

async function joinIdentity(client: MatrixClient, crypto: CryptoApi, open: OpenSecret): Promise<void> {
  const userId = client.getUserId();
  if (!userId) throw new Error("Missing Matrix user ID");
  const [master, selfSigning, userSigning] = await Promise.all([
    open("m.cross_signing.master"),
    open("m.cross_signing.self_signing"),
    open("m.cross_signing.user_signing"),
  ]);
  // The user-signing key may be missing; it is passed on as it is.
  if (!master || !selfSigning) {
    throw new Error(
      "Cross-signing keys are missing from your backup. This account may need to be set up again from a verified device.",
    );
  }
  // A device that another one approved may have got its trust, but not the keys.
  if ((await isDeviceVerified(client, crypto)) && (await exportIdentityKeys(client))) return;
  // The retries multiply: importCrossSigningWithRetry tries up to three times by itself, so Safari
  // on iOS can reach nine imports, other browsers three.
  const importKeys = () => importCrossSigningWithRetry(client, crypto, userId, { master, selfSigning, userSigning });
  try {
    await retryOnIosSafari(importKeys, 3, "Cross-signing bootstrap");
  } catch (error) {
    // A reset that was cut off has left the account with a new identity and the old backup. The history still opens.
    if (!isReplacedIdentity(error)) throw error;
    console.warn("[Backup] The account has another identity by now; only the history can be loaded:", error);
  }
}

async function openBackup(client: MatrixClient, crypto: CryptoApi, open: OpenSecret): Promise<void> {
  const info = await repeatPassing(() => fetchBackupInfo(client));
  if (!info) throw new Error("No backup found on server");
  const backupKey = await open(BACKUP_SECRET);
  if (!backupKey) throw new Error(NO_BACKUP_KEY);
  // Checked before storing, so that a key left over from another backup never reaches the crypto
  // store.
  if (!(await isKeyOfBackup(backupKey, info))) throw new Error(NOT_TRUSTED);
  // The secret is base64 text while the SDK wants bytes, and the version ties the key to the
  // backup it was just checked against.
  await crypto.storeSessionBackupPrivateKey(decodeBase64(backupKey), info.version);
  await enableBackup(crypto);
}
