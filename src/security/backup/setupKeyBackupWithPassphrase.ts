import type { MatrixClient } from "matrix-js-sdk";
import { decodeBase64, encodeBase64 } from "matrix-js-sdk/lib/base64.js";
import type { CryptoApi, GeneratedSecretStorageKey } from "matrix-js-sdk/lib/crypto-api/index.js";
import type { UIAuthCallback } from "matrix-js-sdk/lib/interactive-auth.js";
import { HOMESERVER_BASE_URL } from "../../app/session/homeserver.ts";
import { withPasswordCheck } from "../../app/session/passwordCheck/passwordCheck.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { repeatPassing } from "../../app/waiting/repeatPassing.ts";
import { translate } from "../../text/translate.ts";
import { forgetBackupCode } from "../code/backupCode.ts";
import { noteKey } from "../code/codeNote.ts";
import { createBackupKey, createBackupVersion, shareSecret } from "../cryptoMachine.ts";
import { withSubtleCrypto } from "../plainHttp/installFallbackSubtleCrypto.ts";
import { isReplacedIdentity } from "../restore/importIdentity.ts";
import { removeSskFromBrowser } from "../rememberedKey.ts";
import { addSecrets, dropOldKeys, opensAllSecrets, switchToKey } from "../secretStorage/moveSecrets.ts";
import { BACKUP_SECRET, findKeyId, readStoredSecrets } from "../secretStorage/secretStorage.ts";
import { accountIdentity, holdsPublishedIdentity } from "./accountIdentity.ts";
import { enableBackup } from "./enableBackup.ts";
import { type BackupInfo, fetchBackupInfo } from "./fetchBackupInfo.ts";
import { isKeyOfBackup, keysOfBackup, opensBackup } from "./opensBackup.ts";
import { changeCodeInTurn, withdraw } from "./owedWithdrawal.ts";

const MOST_ROUNDS = 3;

/** Another device was changing the account's keys at the same time. Nothing is lost; trying again helps. */
export class KeysChangedError extends Error {
  constructor() {
    super(translate("auth.setup.createFailed"));
  }
}

interface SetupOptions {
  /** Gets the new code before it becomes the account's, so that a code that nobody has can't be in force. */
  keepCode?: (recoveryKey: string) => Promise<unknown>;
  /** The user gives up the earlier backup. Without this, one that this device can't open stays as it is. */
  replaceBackup?: boolean;
  /** Answers the server when it wants the account's password. */
  authorize?: UIAuthCallback<void>;
}

interface BackupSetupResult {
  recoveryKey: string;
  /** False while the earlier password and code may still open the history. They go when the server is back. */
  oldCodeWithdrawn: boolean;
}

/** For work that nobody watches: it fails where the server wants a password. */
export const withoutAsking: UIAuthCallback<void> = async (makeRequest) => void (await makeRequest(null));

/**
 * Gives the account a backup that a new password and code open, and the old ones no more. Without a password, the code
 * alone opens it.
 *
 * What this device holds of the account's keys stays as it is, so that the backup keeps the whole history; only what
 * it doesn't hold is made anew. Until the last moment, the earlier backup and its code keep working.
 */
export async function setupKeyBackupWithPassphrase(
  client: MatrixClient,
  passphrase?: string,
  options: SetupOptions = {},
): Promise<BackupSetupResult> {
  try {
    return await changeCodeInTurn(() => withSubtleCrypto(() => replaceCode(client, passphrase, options)));
  } catch (error) {
    console.error("[Backup] Setting up the key backup failed:", error);
    throw error;
  }
}

async function replaceCode(
  client: MatrixClient,
  passphrase: string | undefined,
  { keepCode, replaceBackup, authorize }: SetupOptions,
): Promise<BackupSetupResult> {
  const crypto = client.getCrypto();
  if (!crypto) throw new Error("Encryption is not initialized");
  const userId = client.getUserId();
  if (!userId) throw new Error("User ID not available");

  const oldBackup = await repeatPassing(() => fetchBackupInfo(client));
  const heldKey = oldBackup && (await readHeldKey(crypto, oldBackup));
  if (oldBackup && !heldKey && !replaceBackup) throw new Error("This device can't open the account's backup");

  const newKey = await crypto.createRecoveryKeyFromPassphrase(passphrase);
  if (!newKey.encodedPrivateKey) throw new Error("Failed to generate recovery key from passphrase");
  const recoveryKey = inGroupsOfFour(newKey.encodedPrivateKey);
  await keepCode?.(recoveryKey);

  const locking = { client, crypto, key: newKey, authorize: authorize ?? withPasswordCheck(userId) };
  let oldCodeWithdrawn = await lockSecrets(locking, oldBackup, heldKey);
  try {
    // A slow request of this set-up may have crossed another device's, which then withdrew this key as an old one.
    for (let round = 1; !(await isInForce(locking)); round += 1) {
      const backup = await repeatPassing(() => fetchBackupInfo(client));
      const backupKey = backup && (await readHeldKey(crypto, backup));
      // Where this set-up made no backup, the other device's change is simply the later one.
      if (!backupKey || heldKey || round === MOST_ROUNDS) throw new KeysChangedError();
      oldCodeWithdrawn = await lockSecrets(locking, backup, backupKey);
    }
  } catch (error) {
    // The codes before it may be gone already: whoever is told of a failure would be left without any.
    if (!(await opensBackup(client, newKey.privateKey).catch(() => true))) throw error;
    console.warn("[Backup] The new code holds, but not all of the set-up was done:", error);
  }
  if (!keepCode) forgetBackupCode(userId);
  await removeSskFromBrowser(userId, HOMESERVER_BASE_URL).catch(notice("The old remembered key could not be removed"));
  return { recoveryKey, oldCodeWithdrawn };
}

/**
 * For a backup that no code opens, since the stored secrets are an earlier one's: a device that holds its key locks
 * them anew with the code that it has. Does nothing where some code may open the backup.
 */
export function lockOrphanedBackup(client: MatrixClient, privateKey: Uint8Array<ArrayBuffer>): Promise<void> {
  return changeCodeInTurn(() =>
    withSubtleCrypto(async () => {
      const crypto = client.getCrypto();
      const [stored, backup] = await Promise.all([readStoredSecrets(client), fetchBackupInfo(client)]);
      const heldKey = crypto && backup && (await readHeldKey(crypto, backup));
      if (!heldKey) return;
      const ownKeyId = await findKeyId(stored, privateKey);
      if (keysOfBackup(stored, backup).some((id) => id !== ownKeyId)) return;
      // What is left of this code's own key would be found first, and opens the wrong backup.
      if (ownKeyId) await dropOldKeys(client, [ownKeyId]);
      await lockSecrets({ client, crypto, key: { privateKey }, authorize: withoutAsking }, backup, heldKey);
    }),
  );
}

interface Locking {
  client: MatrixClient;
  crypto: CryptoApi;
  key: GeneratedSecretStorageKey;
  authorize: UIAuthCallback<void>;
}

/** Makes the key the account's; without a held backup key, for a new backup. Answers whether the old codes are gone. */
async function lockSecrets(
  { client, crypto, key, authorize }: Locking,
  oldBackup: BackupInfo | undefined,
  heldKey: string | undefined,
): Promise<boolean> {
  const { keys, secrets } = await readStoredSecrets(client);
  const identity = await accountIdentity(client, crypto);
  const backupKey = heldKey ?? (await createBackupKey());
  const newKeyId = await addSecrets(client, key, {
    "m.cross_signing.master": identity.keys.master,
    "m.cross_signing.self_signing": identity.keys.selfSigning,
    "m.cross_signing.user_signing": identity.keys.userSigning,
    [BACKUP_SECRET]: backupKey,
  });
  const checkUnchanged = async () => {
    const backup = await repeatPassing(() => fetchBackupInfo(client));
    if (backup?.version !== oldBackup?.version || !(await opensAllSecrets(client, newKeyId))) {
      throw new KeysChangedError();
    }
  };
  // The user may take long over the password. If another device has changed the code meanwhile, no code would hold the
  // identity that is published now.
  const authorizeUnchanged: UIAuthCallback<void> = (makeRequest) =>
    authorize(async (answer) => {
      if (answer) await checkUnchanged();
      return await makeRequest(answer);
    });
  await identity.publish(authorizeUnchanged).catch(explainKeyConflict);
  await checkUnchanged();

  await switchToKey(client, newKeyId);
  // Last, since with it the earlier history is given up.
  if (!heldKey) await openNewBackup(client, crypto, backupKey);
  noteKey(client, newKeyId);

  const oldKeyIds = [
    ...new Set([...keys.keys(), ...Object.values(secrets).flatMap((locks) => Object.keys(locks ?? {}))]),
  ];
  const oldVersion = heldKey ? undefined : oldBackup?.version;
  // Not earlier: whoever is told that the change failed goes on trusting the old code.
  return (oldKeyIds.length === 0 && !oldVersion) || (await withdraw(client, { newKeyId, oldKeyIds, oldVersion }));
}

/** Whether the code opens the current backup and the published identity. */
async function isInForce({ client, key }: Locking): Promise<boolean> {
  try {
    return Boolean(await opensBackup(client, key.privateKey)) && (await holdsPublishedIdentity(client));
  } catch (error) {
    // The account has changed over, so its user must get the code all the same.
    console.warn("[Backup] The new code could not be tried:", error);
    return true;
  }
}

/** The private key of the account's backup, when this device has it. */
async function readHeldKey(crypto: CryptoApi, backup: BackupInfo): Promise<string | undefined> {
  const { matchesDecryptionKey } = await crypto.isKeyBackupTrusted(backup);
  const key = matchesDecryptionKey ? await crypto.getSessionBackupPrivateKey() : null;
  return key ? encodeBase64(key) : undefined;
}

async function openNewBackup(client: MatrixClient, crypto: CryptoApi, backupKey: string): Promise<void> {
  const version = await repeatPassing(() => makeBackupOnce(client, backupKey));
  await crypto
    .storeSessionBackupPrivateKey(decodeBase64(backupKey), version)
    .catch(notice("This device could not keep the new backup's key"));
  await enableBackup(crypto).catch(notice("The new backup waits for the next check"));
  await shareSecret(client, BACKUP_SECRET).catch(notice("The new backup key could not be shared with other devices"));
}

/**
 * Its answer alone may be lost. The earlier codes open nothing any more then: whoever was told of a failure would trust
 * them. So this waits until the server says what it has done, however long the line is away.
 */
async function makeBackupOnce(client: MatrixClient, backupKey: string): Promise<string> {
  try {
    return await createBackupVersion(client, backupKey);
  } catch (error) {
    const current = await repeatPassing(
      () => fetchBackupInfo(client),
      () => true,
    );
    if (current && (await isKeyOfBackup(backupKey, current))) return current.version;
    throw error;
  }
}

/** For steps after the account has changed over: their failure harms nobody. */
const notice = (what: string) => (error: unknown) => console.warn(`[Backup] ${what}:`, error);

function explainKeyConflict(error: unknown): never {
  if (isReplacedIdentity(error)) throw new KeysChangedError();
  const { errcode, httpStatus, data } = isRecord(error) ? error : {};
  const text = (error instanceof Error && error.message) || (isRecord(data) ? String(data.error) : "");
  const isConflict = errcode === "M_FORBIDDEN" || httpStatus === 400 || /already exists|signed_curve25519/.test(text);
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
