/*
 * Boils three facts down to one status, checked in order: support first, then a refusal, and only
 * then the user's own switch.
 */
import type { AlertPermission } from "./notificationSettingsStore.ts";

type AlertsStatus = "on" | "off" | "blocked" | "unsupported";

interface AlertsFacts {
  supported: boolean;
  permission: AlertPermission;
  enabled: boolean;
}

/** Whether alerts come, and if not, why. */
export function alertsStatus({ supported, permission, enabled }: AlertsFacts): AlertsStatus {
  if (!supported) return "unsupported";
  if (permission === "denied") return "blocked";
  // A permission of "default" gives "off", even with enabled true.
  return permission === "granted" && enabled ? "on" : "off";
}
