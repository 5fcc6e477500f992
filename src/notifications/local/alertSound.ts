/*
 * Plays the alert sound if the settings allow it, on one audio element that is made at first need
 * and then kept.
 */
import { useNotificationSettingsStore } from "../settings/notificationSettingsStore.ts";

let sound: HTMLAudioElement | undefined;

export function playNotificationSound(): void {
  if (!useNotificationSettingsStore.getState().soundEnabled) return;
  try {
    sound ??= Object.assign(new Audio("/sounds/alert.ogg"), { volume: 0.5, preload: "auto" });
    // Starts over when an earlier alert is still sounding.
    sound.currentTime = 0;
    // A browser may want a press on the page first.
    sound.play().catch((error: unknown) => console.info("[Notifications] Could not play sound:", error));
  } catch (error) {
    console.warn("[Notifications] Audio playback failed:", error);
  }
}
