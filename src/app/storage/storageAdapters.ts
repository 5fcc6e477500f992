/*
 * Offers the phone's key-value store and the browser's local storage behind one asynchronous
 * interface. Both are thin objects wrapped by the same guard, which logs each failure and then
 * decides by the kind of call: reads fall back to an empty answer, while writes and removals
 * reject, so their callers have to handle that.
 */
import { registerPlugin } from "@capacitor/core";

export interface StorageAdapter {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  clear(): Promise<void>;
  keys(): Promise<string[]>;
}

interface PreferencesPlugin {
  get(options: { key: string }): Promise<{ value: string | null }>;
  set(options: { key: string; value: string }): Promise<void>;
  remove(options: { key: string }): Promise<void>;
  clear(): Promise<void>;
  keys(): Promise<{ keys: string[] }>;
}

/** The phone's own key-value store. */
const Preferences = registerPlugin<PreferencesPlugin>("Preferences");

/** Reads answer nothing when they fail; writes pass the failure on. Both leave a line in the log. */
function guarded(tag: string, store: StorageAdapter): StorageAdapter {
  // The key is logged only where there is one; clearing and listing concern the whole store. An
  // empty key still counts as a key.
  const failed = (what: string, error: unknown, key?: string) =>
    console.error(`[${tag}] Failed to ${what}:`, ...(key === undefined ? [error] : [key, error]));

  async function attempt<Result>(what: string, run: () => Promise<Result>, key?: string): Promise<Result> {
    try {
      // The `await` matters: if the promise were returned as it is, its rejection would pass by
      // this `catch` and never be logged.
      return await run();
    } catch (error) {
      failed(what, error, key);
      throw error;
    }
  }

  return {
    // The failure is logged and thrown by `attempt` first, then becomes null here, the same answer
    // as for a missing key.
    getItem: (key) => attempt("get item", () => store.getItem(key), key).catch(() => null),
    setItem: (key, value) => attempt("set item", () => store.setItem(key, value), key),
    removeItem: (key) => attempt("remove item", () => store.removeItem(key), key),
    clear: () => attempt("clear storage", () => store.clear()),
    keys: () => attempt("get keys", () => store.keys()).catch(() => []),
  };
}

export const NativeStorage: StorageAdapter = guarded("NativeStorage", {
  getItem: async (key) => (await Preferences.get({ key })).value,
  setItem: (key, value) => Preferences.set({ key, value }),
  removeItem: (key) => Preferences.remove({ key }),
  clear: () => Preferences.clear(),
  keys: async () => (await Preferences.keys()).keys,
});

export const WebStorage: StorageAdapter = guarded("WebStorage", {
  getItem: async (key) => localStorage.getItem(key),
  setItem: async (key, value) => localStorage.setItem(key, value),
  removeItem: async (key) => localStorage.removeItem(key),
  // Empties local storage for the whole origin, including records that other modules write there
  // directly.
  clear: async () => localStorage.clear(),
  keys: async () => Object.keys(localStorage),
});
