import { useSyncExternalStore } from "react";
import { create } from "zustand";
import { createJSONStorage, persist } from "zustand/middleware";
import { isNativeApp } from "../../platform.ts";
import { mirroredStorage } from "../../storage/mirroredStorage.ts";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";

const THEME_KEY = "tamsel-theme";

export type ThemeMode = "auto" | "light" | "dark";

interface ThemeState {
  mode: ThemeMode;
  setMode(mode: ThemeMode): void;
}

const isThemeMode = (value: unknown): value is ThemeMode => value === "auto" || value === "light" || value === "dark";

/** Also written to local storage in the phone app, where the page's first script looks before anything is drawn. */
const createThemeStorage = () => mirroredStorage("ThemeStore");

/** The mode until the saved one arrives. The phone keeps it in its own store, which can't be read at once. */
function readStoredThemeMode(): ThemeMode {
  const saved = isNativeApp() ? undefined : deviceStorage.readJSON(THEME_KEY);
  const mode = isRecord(saved) && isRecord(saved.state) ? saved.state.mode : undefined;
  return isThemeMode(mode) ? mode : "auto";
}

export const useThemeStore = create<ThemeState>()(
  persist(
    (set) => ({
      mode: readStoredThemeMode(),
      setMode: (mode) => set({ mode }),
    }),
    {
      name: THEME_KEY,
      storage: createJSONStorage(createThemeStorage),
      partialize: ({ mode }) => ({ mode }),
      merge: (saved, current) =>
        isRecord(saved) && isThemeMode(saved.mode) ? { ...current, mode: saved.mode } : current,
    },
  ),
);

/** False only on the phone, for the moment until its own store has told the saved mode. */
export function useThemeLoaded(): boolean {
  const { hasHydrated, onFinishHydration } = useThemeStore.persist;
  return useSyncExternalStore(onFinishHydration, hasHydrated) || !isNativeApp();
}
