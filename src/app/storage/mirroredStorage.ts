import type { StateStorage } from "zustand/middleware";
import { IS_NATIVE_APP } from "../platform.ts";
import { appStorage } from "./appStorage.ts";

/**
 * Storage of a persisted store that lives in the phone's own store, with a copy in local storage that
 * the page can read before anything else runs. A record found only there is taken over.
 */
export function mirroredStorage(migrationTag?: string): StateStorage<Promise<void>> {
  return {
    async getItem(key) {
      const value = await appStorage.get(key);
      if (value !== null) return value;
      const copy = localStorage.getItem(key);
      if (copy === null || !IS_NATIVE_APP) return copy;
      if (migrationTag) console.info(`[${migrationTag}] Migrating ${key} from localStorage to native storage`);
      await appStorage.set(key, copy);
      return copy;
    },

    async setItem(key, value) {
      await appStorage.set(key, value);
      if (!IS_NATIVE_APP) return;
      try {
        localStorage.setItem(key, value);
      } catch {
        // Only a copy.
      }
    },

    async removeItem(key) {
      await appStorage.remove(key);
      try {
        localStorage.removeItem(key);
      } catch {
        // Only a copy.
      }
    },
  };
}
