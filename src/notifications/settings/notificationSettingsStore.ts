import { create } from "zustand";
import { createJSONStorage, persist } from "zustand/middleware";
import { mirroredStorage } from "../../app/storage/mirroredStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";

/** "default": the user hasn't been asked. */
export type AlertPermission = "default" | "granted" | "denied";

interface KeptSettings {
  /** The user wants alerts at all. */
  enabled: boolean;
  soundEnabled: boolean;
  /** Off: an alert says that there is a message, not what it says. */
  showMessagePreview: boolean;
  /** The question for the permission was answered or put away, and never comes again. */
  promptDismissed: boolean;
}

interface NotificationSettings extends KeptSettings {
  /** As last read from the browser or the phone. */
  permission: AlertPermission;
  setEnabled(enabled: boolean): void;
  setSoundEnabled(soundEnabled: boolean): void;
  setShowMessagePreview(showMessagePreview: boolean): void;
  setPermission(permission: AlertPermission): void;
  dismissPrompt(): void;
}

const DEFAULTS: KeptSettings = {
  enabled: true,
  soundEnabled: true,
  showMessagePreview: true,
  promptDismissed: false,
};

/** The settings of a saved record; whatever else it holds stays out. */
function readKept(saved: unknown): Partial<KeptSettings> {
  if (!isRecord(saved)) return {};
  return Object.fromEntries(
    Object.keys(DEFAULTS).flatMap((name) => (typeof saved[name] === "boolean" ? [[name, saved[name]]] : [])),
  );
}

/** The user's wishes for alerts on this device. */
export const useNotificationSettingsStore = create<NotificationSettings>()(
  persist(
    (set) => ({
      ...DEFAULTS,
      permission: "default",
      setEnabled: (enabled) => set({ enabled }),
      setSoundEnabled: (soundEnabled) => set({ soundEnabled }),
      setShowMessagePreview: (showMessagePreview) => set({ showMessagePreview }),
      setPermission: (permission) => set({ permission }),
      dismissPrompt: () => set({ promptDismissed: true }),
    }),
    {
      name: "tamsel-notifications",
      storage: createJSONStorage(() => mirroredStorage()),
      partialize: ({ enabled, soundEnabled, showMessagePreview, promptDismissed }) => ({
        enabled,
        soundEnabled,
        showMessagePreview,
        promptDismissed,
      }),
      merge: (saved, current) => ({ ...current, ...readKept(saved) }),
    },
  ),
);
