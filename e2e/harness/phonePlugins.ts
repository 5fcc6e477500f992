/*
 * Answers the calls that the app makes to native plugins, from a table of plugin names and their
 * methods. Most do nothing; Preferences and SealKey remember what they were given. Preferences
 * work on the caller's map, so the caller can fill it beforehand and read it afterwards, while
 * seal keys live only in the table made by one call.
 */
import { randomBytes } from "node:crypto";
import type { Platform } from "./bridgeInPage.ts";

/**
 * With `never`, methods that take different options all fit this type; a caller has to cast what
 * it passes.
 */
export type Method = (options: never) => unknown;

const done = () => {};

/** The phone's plugins, each method with its usual answer. What a platform lacks fails there, as on a real phone. */
export function phonePlugins(
  platform: Platform,
  preferences: Map<string, string>,
  pushToken: string,
): Record<string, Record<string, Method>> {
  const sealKeys = new Map<string, string>();
  // Decides which methods exist at all: spreading `false` adds nothing, so `transferring` is
  // simply absent off Android.
  const android = platform === "android";
  return {
    AlertKeys: { put: done, forget: done },
    App: { getLaunchUrl: done, minimizeApp: done },
    CapacitorHttp: { get: () => ({ status: 404, data: "" }) },
    Downloads: {
      save: ({ name }: { name: string }) => ({ uri: `file:///downloads/${name}` }),
      open: done,
      ...(android && { transferring: done }),
    },
    Haptics: { impact: done, notification: done, selectionChanged: done },
    Keyboard: { setStyle: done },
    Passwords: { save: done, get: () => ({}) },
    Preferences: {
      // A key that was never set gives null, not undefined.
      get: ({ key }: { key: string }) => ({ value: preferences.get(key) ?? null }),
      // `void` drops the map that `set` returns, so the answer is undefined as with `done`.
      set: ({ key, value }: { key: string; value: string }) => void preferences.set(key, value),
      remove: ({ key }: { key: string }) => void preferences.delete(key),
      clear: () => preferences.clear(),
      keys: () => ({ keys: [...preferences.keys()] }),
    },
    Push: {
      isAvailable: () => ({ available: true, sandbox: false }),
      checkPermissions: () => ({ notifications: "granted" }),
      requestPermissions: () => ({ notifications: "granted" }),
      getToken: () => ({ token: pushToken, service: android ? "fcm" : "apns" }),
      configure: done,
      setActiveRoom: done,
      clearAll: done,
      show: done,
      openSettings: done,
      ...(android ? { network: () => ({ transport: "wifi", vpn: false }) } : { setSession: done, clearSession: done }),
    },
    ShareReceiver: { take: () => ({ files: [] }) },
    SplashScreen: { hide: done },
    StatusBar: { setStyle: done },
    SystemBars: { setTheme: done },
    ...(android
      ? {
          Calls: { setSession: done, startOngoing: done, stopOngoing: done, clearSession: done },
          TextShare: { share: done },
        }
      : {
          MediaStream: { prepare: ({ url }: { url: string }) => ({ url }) },
          SealKey: {
            // Without `make`, an unknown account gets an undefined key and nothing is stored. With
            // it, the first call makes 32 random bytes, and later calls give the same ones until
            // `delete`.
            get({ account, make }: { account: string; make: boolean }) {
              if (make && !sealKeys.has(account)) sealKeys.set(account, randomBytes(32).toString("base64"));
              return { key: sealKeys.get(account) };
            },
            delete: ({ account }: { account: string }) => void sealKeys.delete(account),
          },
        }),
  };
}
