import { isNativeApp } from "../platform.ts";
import { Haptics } from "./plugins.ts";

function feel(start: () => Promise<void>): void {
  if (isNativeApp()) void start().catch(() => {});
}

/** Short taps that the hand feels; nothing outside the phone app. */
export const haptics = {
  light: () => feel(() => Haptics.impact({ style: "LIGHT" })),
  medium: () => feel(() => Haptics.impact({ style: "MEDIUM" })),
  error: () => feel(() => Haptics.notification({ type: "ERROR" })),
  selectionChanged: () => feel(() => Haptics.selectionChanged()),
};
