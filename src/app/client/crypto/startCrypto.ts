import type { MatrixClient } from "matrix-js-sdk";
import { reportClientError } from "../../errors/clientErrorReports.ts";
import { IS_NATIVE_APP } from "../../platform.ts";
import { hasCryptoStore, readDurableDeviceId } from "../../session/signIn/durableDevice.ts";
import { tabStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";
import { withTimeout } from "../../waiting/withTimeout.ts";
import { sessionLost } from "../clientState.ts";
import { readDecryptedAsMessages } from "../events/readAsMessages.ts";
import { noteArrivingKeys, undoHalfArrivedKeys } from "./arrivingKeys.ts";
import { CryptoModuleError, loadCryptoModule } from "./cryptoModule.ts";
import { isIndexedDbCorruption, isPassingDatabaseError, recoverIndexedDb } from "./databaseHealth.ts";
import { isRepeatWasmLoad } from "./loadHistory.ts";
import { reportWasmProgress, startWasmProgress, stopWasmProgress } from "./loadProgress.ts";
import { CryptoInitTimeoutError, type CryptoStart, openCryptoStore } from "./openCryptoStore.ts";
import { oweCryptoCleanup, payCryptoCleanup } from "./owedCleanup.ts";
import { startOver } from "./startOver.ts";

const HISTORY_LIMIT_MS = 3000;
const MODULE_LIMIT_MS = 30_000;
/** Set while this tab loads anew because its crypto store couldn't be read. */
const UNREADABLE_KEY = "crypto_store_unreadable";
const OTHER_DEVICE = "the account in the store doesn't match the account in the constructor";

/** The failure as the client start's own. It keeps the server's code, by which a dead session is told. */
class CryptoStartError extends Error {
  readonly errcode?: string;
  readonly httpStatus?: number;
  constructor(what: string, cause: unknown) {
    super(`${what}: ${messageOf(cause)}`, { cause });
    if (!isRecord(cause)) return;
    if (typeof cause.errcode === "string") this.errcode = cause.errcode;
    if (typeof cause.httpStatus === "number") this.httpStatus = cause.httpStatus;
  }
}

const messageOf = (error: unknown) => (error instanceof Error ? error.message : String(error));

/**
 * Starts the end-to-end encryption of a client. Its store holds keys that may exist nowhere else: whatever can pass is
 * tried again, with a new page where needed, and only the store of another device is deleted.
 */
export async function startCrypto(
  client: MatrixClient,
  deviceId: string,
  isNewHere: boolean,
  start: CryptoStart,
): Promise<void> {
  await refuseVanishedStore(client, deviceId);
  const repeat = withTimeout(isRepeatWasmLoad(), HISTORY_LIMIT_MS, "Checking the encryption cache");
  startWasmProgress(await repeat.catch(() => false));
  try {
    await payCryptoCleanup(deviceId, isNewHere);
    await undoHalfArrivedKeys();
    await withTimeout(loadCryptoModule(), MODULE_LIMIT_MS, "Loading encryption");
    await openCryptoStore(client, start);
  } catch (error) {
    console.error("[E2EE] The encryption didn't start:", error);
    reportClientError("crypto-init-failed", error);
    await recover(client, deviceId, start, error);
  }
  readDecryptedAsMessages(client);
  noteArrivingKeys(client);
  tabStorage.remove(UNREADABLE_KEY);
  stopWasmProgress();
  reportWasmProgress("complete", 100, "Encryption ready!");
}

/** A new store would make new keys, and under the device's old ID nobody would take them. */
async function refuseVanishedStore(client: MatrixClient, deviceId: string): Promise<void> {
  if ((await hasCryptoStore()) !== false || !(await ranBefore(client, deviceId))) return;
  const failure = new Error("The browser has dropped this device's keys");
  sessionLost(client, failure);
  throw failure;
}

async function ranBefore(client: MatrixClient, deviceId: string): Promise<boolean> {
  if (readDurableDeviceId() === deviceId) return true;
  // A phone keeps its session also when the system empties all of the web view's storage.
  if (!IS_NATIVE_APP) return false;
  const userId = client.getSafeUserId();
  const { device_keys: published } = await client.downloadKeysForUsers([userId]);
  return published[userId]?.[deviceId] !== undefined;
}

/** Settles when the encryption runs after all, fails when a later start may do better, and else loads the page anew. */
async function recover(
  client: MatrixClient,
  deviceId: string,
  start: CryptoStart,
  error: unknown,
  isSecondTry = false,
): Promise<void> {
  if (error instanceof CryptoModuleError || error instanceof CryptoInitTimeoutError || isPassingDatabaseError(error)) {
    console.warn("[E2EE] Loading the page anew:", messageOf(error));
    return await startOver(client);
  }
  if (messageOf(error).includes(OTHER_DEVICE)) {
    // The failed try keeps the store open for as long as the page lives.
    oweCryptoCleanup(deviceId);
    return await startOver(client);
  }
  if (!isIndexedDbCorruption(error)) throw new CryptoStartError("Failed to initialize encryption", error);
  if (isSecondTry) return await giveUpStore(client, error);
  if (!(await recoverIndexedDb())) {
    throw new CryptoStartError("Failed to initialize encryption (IndexedDB corruption, recovery failed)", error);
  }
  try {
    await openCryptoStore(client, start);
  } catch (again) {
    await recover(client, deviceId, start, again, true);
  }
}

/** Unreadable twice in a row, while the browser's other databases open: first a new page may help, then only a new device. */
async function giveUpStore(client: MatrixClient, error: unknown): Promise<never> {
  if (tabStorage.read(UNREADABLE_KEY) === null) {
    tabStorage.write(UNREADABLE_KEY, "true");
    return await startOver(client);
  }
  const failure = new CryptoStartError("Failed to initialize encryption", error);
  tabStorage.remove(UNREADABLE_KEY);
  sessionLost(client, failure);
  throw failure;
}
