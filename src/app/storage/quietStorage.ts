/** Texts in one of the browser's own stores. A fault of the store reads as nothing kept; a write tells whether it took. */
export interface QuietStorage {
  read(key: string): string | null;
  /** Whatever JSON lies there; nothing for text that doesn't parse. */
  readJSON(key: string): unknown;
  write(key: string, text: string): boolean;
  writeJSON(key: string, value: unknown): boolean;
  remove(...keys: string[]): void;
  keys(): string[];
}

/** The store is asked for anew each time: where it is blocked, already naming it throws. */
function quiet(store: () => Storage): QuietStorage {
  function attempt<Result>(run: (storage: Storage) => Result, otherwise: Result): Result {
    try {
      return run(store());
    } catch {
      return otherwise;
    }
  }
  const storage: QuietStorage = {
    read: (key) => attempt((kept) => kept.getItem(key), null),
    readJSON: (key) => attempt((kept): unknown => JSON.parse(kept.getItem(key) ?? "null"), null),
    write: (key, text) =>
      attempt((kept) => {
        kept.setItem(key, text);
        return true;
      }, false),
    writeJSON: (key, value) => storage.write(key, JSON.stringify(value)),
    remove: (...keys) => {
      for (const key of keys) attempt((kept) => kept.removeItem(key), undefined);
    },
    keys: () => attempt((kept) => Object.keys(kept), []),
  };
  return storage;
}

/** Survives a restart and is shared by all tabs. */
export const deviceStorage = quiet(() => localStorage);

/** Lives as long as the tab. */
export const tabStorage = quiet(() => sessionStorage);
