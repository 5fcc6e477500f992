/** Opens one of the app's own browser databases. A newer version of the app in another tab can always upgrade it. */
export async function openDatabase(
  name: string,
  version: number,
  upgrade: (database: IDBDatabase, oldVersion: number) => void,
): Promise<IDBDatabase> {
  const request = indexedDB.open(name, version);
  request.onupgradeneeded = (event) => upgrade(request.result, event.oldVersion);
  const database = await requestResult(request);
  database.onversionchange = () => database.close();
  return database;
}

/** Resolves also when the deletion fails or has to wait for another tab. */
export function dropDatabase(name: string): Promise<void> {
  return new Promise((resolve) => {
    const deletion = indexedDB.deleteDatabase(name);
    for (const outcome of ["success", "error", "blocked"]) deletion.addEventListener(outcome, () => resolve());
  });
}

export function requestResult<Result>(request: IDBRequest<Result>): Promise<Result> {
  return new Promise((resolve, reject) => {
    request.addEventListener("success", () => resolve(request.result), { once: true });
    request.addEventListener("error", () => reject(request.error), { once: true });
  });
}

/** Resolves once everything in the transaction is on disk. A full disk shows only here, not at the single request. */
export function transactionDone(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.addEventListener("complete", () => resolve());
    transaction.addEventListener("abort", () =>
      reject(transaction.error ?? new Error("The database transaction was aborted")),
    );
  });
}
