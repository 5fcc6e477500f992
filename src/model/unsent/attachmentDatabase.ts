import { openDatabase, transactionDone } from "../../app/storage/openDatabase.ts";

const DATABASE = "wyndlark-unsent-attachments";
const STORE = "attachments";
const STORAGE_TIMEOUT_MS = 5000;

async function runInStore<Result>(
  mode: IDBTransactionMode,
  operation: (store: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  const database = await openDatabase(DATABASE, 1, (created) => {
    created.createObjectStore(STORE, { keyPath: "txnId" });
  });
  try {
    const transaction = database.transaction(STORE, mode);
    const request = operation(transaction.objectStore(STORE));
    await transactionDone(transaction);
    return request.result;
  } finally {
    database.close();
  }
}

/** One operation in a transaction of its own. A database that doesn't answer must not hold up a send. */
export async function withUnsentAttachmentStore<Result>(
  mode: "readonly" | "readwrite",
  operation: (store: IDBObjectStore) => IDBRequest<Result>,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const silence = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error("Storage didn't answer")), STORAGE_TIMEOUT_MS);
  });
  try {
    return await Promise.race([runInStore(mode, operation), silence]);
  } finally {
    clearTimeout(timer);
  }
}

/** Doesn't wait for the deletion. */
export function deleteAttachmentDatabase(): void {
  try {
    indexedDB.deleteDatabase(DATABASE);
  } catch {
    // Where there is no database, nothing is kept.
  }
}
