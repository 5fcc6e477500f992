/*
 * Remembers in a small database of its own when the encryption module was last loaded and under
 * which SDK version, so that the next start can choose between the short and the long progress
 * script. Reading and writing share one helper, which opens the database, runs a single
 * transaction and closes it again. Both report progress on the way. A failure is logged and not
 * passed on, and the reader then answers as for a first load.
 */
import { version as SDK_VERSION } from "matrix-js-sdk/package.json";
import { openDatabase, requestResult, transactionDone } from "../../storage/openDatabase.ts";
import { isRecord } from "../../values/isRecord.ts";
import { reportWasmProgress } from "./loadProgress.ts";

const DATABASE = "matrix-wasm-load-tracker";
const STORE = "load-history";
const ENTRY = "matrix-crypto-wasm-loaded";
const RECENT_LOAD_MS = 7 * 24 * 60 * 60 * 1000;

async function withHistory<Result>(
  mode: IDBTransactionMode,
  run: (store: IDBObjectStore, transaction: IDBTransaction) => Promise<Result>,
): Promise<Result> {
  const database = await openDatabase(DATABASE, 1, (created) => created.createObjectStore(STORE));
  try {
    const transaction = database.transaction(STORE, mode);
    // Without `await`, `finally` would close the database before the callback's promise has
    // settled.
    return await run(transaction.objectStore(STORE), transaction);
  } finally {
    database.close();
  }
}

/** Whether this browser loaded the same encryption module lately, so that its copy is probably at hand. */
export async function isRepeatWasmLoad(): Promise<boolean> {
  try {
    reportWasmProgress("checking-cache", 5, "Checking load history...");
    const entry: unknown = await withHistory("readonly", (store) => requestResult(store.get(ENTRY)));
    const reason = fullLoadReason(entry);
    if (reason) reportWasmProgress("checking-cache", 10, reason);
    else reportWasmProgress("checking-cache", 15, "Repeat load detected (browser cache should help)");
    return !reason;
  } catch (error) {
    console.error("[WASM Load Tracker] Error checking history:", error);
    return false;
  }
}

function fullLoadReason(entry: unknown): string | undefined {
  if (!isRecord(entry)) return "First-time load detected";
  if (entry.version !== SDK_VERSION) return "SDK version changed, showing full progress";
  // A load eight days ago gives 691,200,000 ms, above the limit of 604,800,000, and counts as old;
  // exactly seven days is still recent.
  const isOld = Date.now() - Number(entry.timestamp) > RECENT_LOAD_MS;
  return isOld ? "Long time since last load, showing full progress" : undefined;
}

export async function markWasmLoaded(): Promise<void> {
  try {
    reportWasmProgress("complete", 100, "Recording load history...");
    await withHistory("readwrite", async (store, transaction) => {
      store.put({ version: SDK_VERSION, timestamp: Date.now() }, ENTRY);
      await transactionDone(transaction);
    });
    console.info("[WASM Load Tracker] Load recorded (future loads can show simpler messages)");
  } catch (error) {
    console.error("[WASM Load Tracker] Error recording load:", error);
  }
}
