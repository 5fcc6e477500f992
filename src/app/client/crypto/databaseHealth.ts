import { IS_IOS } from "../../platform.ts";
import { openDatabase } from "../../storage/openDatabase.ts";
import { pause } from "../../waiting/pause.ts";
import { withTimeout } from "../../waiting/withTimeout.ts";

const PROBE_DATABASE = "__idb_health_check__";
const OPEN_LIMIT_MS = 5000;

/** What the crypto module's errors say when it is the browser's database that failed. */
const DATABASE_PHRASES = [
  "database is corrupt",
  "connection lost",
  "unable to open cursor",
  "version change transaction was aborted",
  "database is already closing",
  "invalid state",
  "quota exceeded",
  "database locked",
  "unknownerror",
  "internal error",
  "domexception",
];

/** What passes with a new page, or once the user has made room. */
const PASSING = /connection (to .*)?lost|already closing|quota|database locked/;

const messageOf = (error: unknown) => (error instanceof Error ? error.message.toLowerCase() : "");

export function isIndexedDbCorruption(error: unknown): boolean {
  const message = messageOf(error);
  return DATABASE_PHRASES.some((phrase) => message.includes(phrase));
}

export function isPassingDatabaseError(error: unknown): boolean {
  return PASSING.test(messageOf(error));
}

interface IndexedDbHealth {
  isHealthy: boolean;
  canOpenDatabase: boolean;
  errors: string[];
}

const failed = (error: string): IndexedDbHealth => ({ isHealthy: false, canOpenDatabase: false, errors: [error] });

/** Whether the browser can open any database at all. */
async function checkIndexedDbHealth(): Promise<IndexedDbHealth> {
  if (!("indexedDB" in window)) return failed("IndexedDB not available");
  try {
    const probe = await withTimeout(
      openDatabase(PROBE_DATABASE, 1, () => {}),
      OPEN_LIMIT_MS,
      "IndexedDB open",
    );
    probe.close();
    indexedDB.deleteDatabase(PROBE_DATABASE);
    return { isHealthy: true, canOpenDatabase: true, errors: [] };
  } catch (error) {
    return failed(
      error instanceof Error ? `Failed to open test database: ${error.message}` : "Unknown error opening database",
    );
  }
}

/**
 * Gives the browser's databases time to come back. Nothing is deleted: the crypto store holds keys that exist nowhere
 * else. That a database opens again says nothing yet about the crypto store: only its next start can.
 */
export async function recoverIndexedDb(): Promise<boolean> {
  console.info("[IndexedDB Recovery] Starting recovery attempt...");
  await pause(1000);
  if ((await checkIndexedDbHealth()).canOpenDatabase) {
    console.info("[IndexedDB Recovery] ✓ IndexedDB recovered after waiting");
    return true;
  }
  if (IS_IOS) {
    console.info("[IndexedDB Recovery] iOS-specific recovery...");
    await provokeGarbageCollection();
    if ((await checkIndexedDbHealth()).canOpenDatabase) {
      console.info("[IndexedDB Recovery] ✓ IndexedDB recovered after iOS GC");
      return true;
    }
  }
  console.error("[IndexedDB Recovery] ✗ All recovery strategies failed");
  return false;
}

/** iOS frees the connections of dead pages only when memory gets short. */
async function provokeGarbageCollection(): Promise<void> {
  for (let round = 0; round < 3; round += 1) Array.from({ length: 1_000_000 }).fill(0);
  await pause(2000);
}
