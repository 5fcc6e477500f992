/*
 * Reads the permission for alerts and asks for it, from the phone's push state or the browser's
 * Notification API as hasNativeNotifications decides. Both sources end in the same three values.
 * Syncing and asking also write the result into the settings store, where the views pick it up.
 */
import { hasNativeNotifications } from "../../app/platform.ts";
import { nativePushState, refreshNativePushState, requestNativePushPermission } from "../push/nativePushState.ts";
import { type AlertPermission, useNotificationSettingsStore } from "./notificationSettingsStore.ts";

const hasNotificationApi = (): boolean => "Notification" in globalThis;

export function isNotificationSupported(): boolean {
  return hasNativeNotifications ? nativePushState.available : hasNotificationApi();
}

/** The phone says "prompt" for what browsers call "default". */
function normalizePermission(permission: NotificationPermission | "prompt"): AlertPermission {
  return permission === "prompt" ? "default" : permission;
}

export function getNotificationPermission(): AlertPermission {
  if (hasNativeNotifications) return normalizePermission(nativePushState.permission);
  // A browser without the API counts as refusing, so callers need no fourth value.
  return hasNotificationApi() ? Notification.permission : "denied";
}

/** Reads the permission anew into the settings. */
export async function syncNotificationPermission(): Promise<void> {
  // Must be awaited first: getNotificationPermission reads the push state as it stands and doesn't
  // refresh it.
  if (hasNativeNotifications) await refreshNativePushState();
  else if (!hasNotificationApi()) return;
  useNotificationSettingsStore.getState().setPermission(getNotificationPermission());
}

/** Has the browser or the phone ask the user. */
export async function requestNotificationPermission(): Promise<AlertPermission> {
  const { setPermission } = useNotificationSettingsStore.getState();
  if (hasNativeNotifications) {
    // A failure here goes on to the caller, unlike in the browser's branch below, which catches
    // it.
    const permission = normalizePermission(await requestNativePushPermission());
    setPermission(permission);
    return permission;
  }
  if (!hasNotificationApi()) {
    console.info("[Notifications] Browser does not support notifications");
    // The store isn't touched; only the caller learns of this answer.
    return "denied";
  }
  try {
    const permission = await Notification.requestPermission();
    setPermission(permission);
    return permission;
  } catch (error) {
    console.warn("[Notifications] Couldn't ask for the permission:", error);
    // Here too the stored permission stays as last read, so a failed question isn't kept as a
    // refusal.
    return "denied";
  }
}
