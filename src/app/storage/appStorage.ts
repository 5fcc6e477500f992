/*
 * Gives the rest of the app one asynchronous key-value store, whichever platform it runs on. Every
 * call goes through `adapter()`, which picks the native or the web store at first use and keeps
 * that choice; the JSON methods only add conversion on top.
 */
import { IS_NATIVE_APP } from "../platform.ts";
import { NativeStorage, type StorageAdapter, WebStorage } from "./storageAdapters.ts";

let chosen: StorageAdapter | undefined;

function adapter(): StorageAdapter {
  if (!chosen) {
    chosen = IS_NATIVE_APP ? NativeStorage : WebStorage;
    console.info(IS_NATIVE_APP ? "[Storage] Using native Preferences" : "[Storage] Using web localStorage");
  }
  return chosen;
}

/** Text values that survive a restart, in the phone app and in the browser. Reads never fail; writes and removals can. */
export const appStorage = {
  get: async (key: string): Promise<string | null> => adapter().getItem(key),
  set: async (key: string, value: string): Promise<void> => adapter().setItem(key, value),
  remove: async (key: string): Promise<void> => adapter().removeItem(key),
  clear: async (): Promise<void> => adapter().clear(),
  keys: async (): Promise<string[]> => adapter().keys(),

  async getJSON(key: string): Promise<unknown> {
    const text = await adapter().getItem(key);
    // A missing key and an empty text both give null, as does text that doesn't parse, so a caller
    // can't tell these cases apart.
    if (!text) return null;
    try {
      return JSON.parse(text);
    } catch {
      console.error("[Storage] Failed to parse JSON for key:", key);
      return null;
    }
  },

  // As the function is async, a value that can't be turned into JSON, such as a cyclic one,
  // rejects the promise instead of throwing at the call.
  setJSON: async (key: string, value: unknown): Promise<void> => adapter().setItem(key, JSON.stringify(value)),
};
