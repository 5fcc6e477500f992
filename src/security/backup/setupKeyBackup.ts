import type { MatrixClient } from "matrix-js-sdk";
import { decodeBase64, encodeBase64 } from "matrix-js-sdk/lib/base64.js";
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import type { UIAuthCallback } from "matrix-js-sdk/lib/interactive-auth.js";
import { isRecord } from "../../app/isRecord.ts";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { withPasswordCheck } from "../../app/session/passwordCheck.ts";
import { forgetBackupCode } from "../backupCode.ts";
import {
  createBackupKey,
  createBackupVersion,
  createIdentity,
  exportIdentityKeys,
  type IdentityKeys,
  shareSecret,
} from "../cryptoMachine.ts";
import { withSubtleCrypto } from "../plainHttp/installFallbackSubtleCrypto.ts";
import { removeSskFromBrowser } from "../rememberedKey.ts";
import { repeatPassing } from "../secretStorage/accountData.ts";
import { addSecrets, dropOldKeys, switchToKey } from "../secretStorage/moveSecrets.ts";
import { BACKUP_SECRET, readStoredSecrets } from "../secretStorage/secretStorage.ts";
import { fetchBackupInfo } from "./fetchBackupInfo.ts";

interface BackupSetup {
  /** The user's own backup password. Without one, only the code opens the backup. */
  password?: string;
  /** Gets the new code before it becomes the account's, for a code that nobody has seen yet. */
  keepCode?: (recoveryKey: string) => Promise<unknown>;
}

/**
 * Gives the account a backup that a new password or code opens, and the old ones no more. What this device holds of
 * the account's keys stays as it is, with the whole history in the backup; only what it doesn't hold is made anew.
 * Fails without harm: until the last moment, the earlier backup and its code keep working.
 */
export async function setupKeyBackup(client: MatrixClient, setup: BackupSetup): Promise<{ recoveryKey: string }> {
  try {
    return { recoveryKey: await withSubtleCrypto(() => replaceCode(client, setup)) };
  } catch (error) {
    console.error("[Backup] Setting up the key backup failed:", error);
    throw error;
  }
}

async function replaceCode(client: MatrixClient, { password, keepCode }: BackupSetup): Promise<string> {
  const crypto = client.getCrypto();
  if (!crypto) throw new Error("Encryption is not initialized");
  const userId = client.getUserId();
  if (!userId) throw new Error("User ID not available");

  const [stored, oldBackup] = await Promise.all([
    readStoredSecrets(client),
    repeatPassing(() => fetchBackupInfo(client)),
  ]);
  const identity = (await publishedIdentity(client, crypto)) ?? (await newIdentity(client));
  const holdsBackup = oldBackup && (await crypto.isKeyBackupTrusted(oldBackup)).matchesDecryptionKey;
  const heldKey = holdsBackup && (await crypto.getSessionBackupPrivateKey());
  const backupKey = heldKey ? encodeBase64(heldKey) : await createBackupKey();

  const newKey = await crypto.createRecoveryKeyFromPassphrase(password);
  if (!newKey.encodedPrivateKey) throw new Error("Failed to generate recovery key from passphrase");
  const recoveryKey = inGroupsOfFour(newKey.encodedPrivateKey);
  await keepCode?.(recoveryKey);
  const added = await addSecrets(client, stored, newKey, {
    "m.cross_signing.master": identity.keys.master,
    "m.cross_signing.self_signing": identity.keys.selfSigning,
    "m.cross_signing.user_signing": identity.keys.userSigning,
    [BACKUP_SECRET]: backupKey,
  });

  await identity.publish(withPasswordCheck(userId)).catch(explainKeyConflict);
  await switchToKey(client, added.keyId);
  // Last, since with it the earlier history is given up.
  if (!heldKey) await openNewBackup(client, crypto, backupKey);

  await dropOldKeys(client, stored, added).catch((error: unknown) =>
    console.warn("[Backup] The old backup code could not be withdrawn:", error),
  );
  if (oldBackup && !heldKey) {
    await crypto
      .deleteKeyBackupVersion(oldBackup.version)
      .catch((error: unknown) => console.warn("[Backup] The old backup could not be deleted:", error));
  }
  if (!keepCode) forgetBackupCode(userId);
  await removeSskFromBrowser(userId, HOMESERVER_BASE_URL).catch(() => {});
  return recoveryKey;
}

interface Identity {
  keys: Required<IdentityKeys>;
  publish(authorize: UIAuthCallback<void>): Promise<void>;
}

/** The identity whose private keys this device holds, if it is the one that the server shows to everybody. */
async function publishedIdentity(client: MatrixClient, crypto: CryptoApi): Promise<Identity | undefined> {
  const userId = client.getSafeUserId();
  const [keys, publicKey] = await Promise.all([exportIdentityKeys(client), crypto.getCrossSigningKeyId()]);
  if (!keys || !publicKey) return undefined;
  const published = await repeatPassing(() => client.downloadKeysForUsers([userId]));
  if (!Object.values(published.master_keys?.[userId]?.keys ?? {}).includes(publicKey)) return undefined;
  return {
    keys,
    // An earlier attempt may have ended just before this device was signed.
    publish: () => crypto.crossSignDevice(client.getDeviceId() ?? ""),
  };
}

async function newIdentity(client: MatrixClient): Promise<Identity> {
  const { publish } = await createIdentity(client);
  const keys = await exportIdentityKeys(client);
  if (!keys) throw new Error("The new identity has no keys");
  return { keys, publish };
}

async function openNewBackup(client: MatrixClient, crypto: CryptoApi, backupKey: string): Promise<void> {
  const version = await repeatPassing(() => createBackupVersion(client, backupKey));
  await crypto.storeSessionBackupPrivateKey(decodeBase64(backupKey), version);
  await crypto.checkKeyBackupAndEnable();
  await shareSecret(client, BACKUP_SECRET).catch((error: unknown) =>
    console.warn("[Backup] The new backup key could not be shared with other devices:", error),
  );
}

function explainKeyConflict(error: unknown): never {
  const data = isRecord(error) && isRecord(error.data) ? error.data : {};
  const text = String((error instanceof Error && error.message) || data.error);
  const isConflict =
    isRecord(error) &&
    (error.errcode === "M_FORBIDDEN" ||
      error.httpStatus === 400 ||
      text.includes("already exists") ||
      text.includes("signed_curve25519"));
  if (!isConflict) throw error;
  throw new Error(
    "Your encryption keys are out of sync with the server. Please log out and log back in to reset your device. Your messages and data will not be lost.",
    { cause: error },
  );
}

function inGroupsOfFour(text: string): string {
  return (
    text
      .replace(/\s/g, "")
      .match(/.{1,4}/g)
      ?.join(" ") ?? ""
  );
}
