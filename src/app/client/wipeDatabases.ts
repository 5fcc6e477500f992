import type { MatrixClient } from "matrix-js-sdk";
import { forgetDurableDeviceId } from "../session/signIn/durableDevice.ts";
import { pause } from "../waiting/pause.ts";
import { withTimeout } from "../waiting/withTimeout.ts";
import { getRoomStore, setRoomStore } from "./clientState.ts";

/** The client library puts its own prefix in front. */
export const ROOM_STORE_DB_NAME = "wyndlark-rooms";

const DATABASE_PREFIX = "matrix-js-sdk:";
const ROOM_DATABASE = DATABASE_PREFIX + ROOM_STORE_DB_NAME;
export const CRYPTO_DATABASE = `${DATABASE_PREFIX}:matrix-sdk-crypto`;
/** For browsers that can't list their databases. */
const KNOWN_DATABASES = [
  ROOM_DATABASE,
  CRYPTO_DATABASE,
  `${DATABASE_PREFIX}:matrix-sdk-crypto-meta`,
  `${DATABASE_PREFIX}crypto`,
];

const DELETION_LIMIT_MS = 3000;
const CLEAR_STORES_LIMIT_MS = 5000;
const VERIFY_EVERY_MS = 500;
const VERIFY_LIMIT_MS = 30_000;
const TEARDOWN_PAUSE_MS = 500;

interface WipeOptions {
  /** The rooms and messages as well as the encryption. */
  savedChats?: boolean;
  onlySavedChats?: boolean;
}

/** Deletes what the client library keeps in the browser. A deletion that another tab holds up isn't waited for. */
export async function deleteMatrixDatabases({
  savedChats = false,
  onlySavedChats = false,
}: WipeOptions = {}): Promise<void> {
  const withRooms = savedChats || onlySavedChats;
  const isMeant = (name: string) => (name === ROOM_DATABASE ? withRooms : !onlySavedChats);
  try {
    if (withRooms) await emptyRoomStore();
    // A new crypto store is a new device: under the old ID everybody would reject its keys.
    if (!onlySavedChats) forgetDurableDeviceId();
    const listed = await listDatabases();
    const names = (listed ?? KNOWN_DATABASES).filter(isMeant);
    if (names.length === 0) {
      console.info("[IndexedDB] No Matrix databases found to clean up");
      return;
    }
    await Promise.all(names.map(deleteDatabase));
    if (listed) await waitUntilGone(names);
  } catch (error) {
    console.error("[IndexedDB] Cleanup failed:", error);
    throw error;
  }
}

async function emptyRoomStore(): Promise<void> {
  const store = getRoomStore();
  if (!store) return;
  setRoomStore(undefined);
  await withTimeout(store.deleteAllData(), DELETION_LIMIT_MS, "Deleting saved chats").catch(() => undefined);
}

/** Nothing where the browser can't tell. */
async function listDatabases(): Promise<string[] | undefined> {
  try {
    const databases = await indexedDB.databases();
    return databases.flatMap(({ name }) => (name?.startsWith(DATABASE_PREFIX) ? [name] : []));
  } catch {
    return undefined;
  }
}

function deleteDatabase(name: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const giveUp = setTimeout(() => {
      console.warn("[IndexedDB] Delete timed out — will rely on page reload to release connections");
      resolve();
    }, DELETION_LIMIT_MS);
    const request = indexedDB.deleteDatabase(name);
    request.addEventListener("success", () => {
      console.info("[IndexedDB] Deleted:", name);
      clearTimeout(giveUp);
      resolve();
    });
    request.addEventListener("error", () => {
      clearTimeout(giveUp);
      reject(new Error(`Failed to delete ${name}`));
    });
    request.addEventListener("blocked", () =>
      console.warn(`[IndexedDB] Delete blocked for: ${name} — connection still held by another tab or in-flight op`),
    );
  });
}

async function waitUntilGone(names: string[]): Promise<void> {
  for (const end = Date.now() + VERIFY_LIMIT_MS; Date.now() < end; await pause(VERIFY_EVERY_MS)) {
    const listed = await listDatabases();
    if (!listed?.some((name) => names.includes(name))) return;
  }
  console.warn(
    `[IndexedDB] Verification timed out after ${VERIFY_LIMIT_MS}ms — continuing (reload will release connections)`,
  );
}

/** Ends a client for good, with all that it has stored. Never fails: the databases are deleted by name afterwards. */
export async function teardownClient(client: MatrixClient): Promise<void> {
  try {
    console.info("[Teardown] Stopping the client and its encryption");
    client.stopClient();
    await withTimeout(client.clearStores(), CLEAR_STORES_LIMIT_MS, "Clearing the stores");
    await pause(TEARDOWN_PAUSE_MS);
    console.info("[Teardown] Done");
  } catch (error) {
    console.error("[Teardown] Error during graceful teardown:", error);
  }
}
