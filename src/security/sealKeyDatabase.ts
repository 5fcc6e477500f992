import { openDatabase, requestResult, transactionDone } from "../app/storage/openDatabase.ts";

const KEYS = "keys";

async function withKeys<Result>(
  mode: IDBTransactionMode,
  run: (keys: IDBObjectStore) => Promise<Result>,
): Promise<Result> {
  const database = await openDatabase("wyndlark-seal", 1, (created) => created.createObjectStore(KEYS));
  try {
    const transaction = database.transaction(KEYS, mode);
    const [result] = await Promise.all([run(transaction.objectStore(KEYS)), transactionDone(transaction)]);
    return result;
  } finally {
    database.close();
  }
}

async function readKey(keys: IDBObjectStore, account: string): Promise<CryptoKey | null> {
  const value: unknown = await requestResult(keys.get(account));
  return value instanceof CryptoKey ? value : null;
}

export function readStoredSealKey(account: string): Promise<CryptoKey | null> {
  return withKeys("readonly", (keys) => readKey(keys, account));
}

/**
 * Keeps a new key unless there is one already, and gives the one that counts: two tabs that make a key at the same
 * time end up with the same. `onRefused` runs when the browser can't keep such keys at all.
 */
export function putSealKeyIfAbsent(account: string, key: CryptoKey, onRefused: () => void): Promise<CryptoKey> {
  return withKeys("readwrite", async (keys) => {
    const stored = await readKey(keys, account);
    if (stored) return stored;
    let request: IDBRequest;
    try {
      request = keys.put(key, account);
    } catch (error) {
      onRefused();
      throw error;
    }
    await requestResult(request);
    return key;
  });
}

export function deleteStoredSealKey(account: string): Promise<undefined> {
  return withKeys("readwrite", (keys) => requestResult(keys.delete(account)));
}
