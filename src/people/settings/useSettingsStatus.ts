/*
 * Sums up alerts, message history and devices as short translated labels, with a `warn` flag for
 * alerts and history. The stores and the device list feed it, so a change in one of them renders
 * the labels anew. Alerts always have a label, while the other entries stay undefined until their
 * source has something to tell.
 */
import { useEffect } from "react";
import type { BackupStatus } from "../../app/session/backupStatus.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isStaleDevice } from "../../model/devices/deviceEntry.ts";
import { alertsStatus } from "../../notifications/settings/alertsStatus.ts";
import { useNotificationSettingsStore } from "../../notifications/settings/notificationSettingsStore.ts";
import { isNotificationSupported, syncNotificationPermission } from "../../notifications/settings/permission.ts";
import { useDevices } from "../../signin/devices/useDevices.ts";
import { translate } from "../../text/translate.ts";

/** What the rows of the settings home say. What isn't known yet is left out. */
interface SettingsStatus {
  alerts: { label: string; warn: boolean };
  history?: { label: string; warn: boolean };
  devicesLabel?: string;
  deviceCount?: number;
}

export function useSettingsStatus(): SettingsStatus {
  const alerts = useAlertsLabel();
  const history = historyStatusOf(useSessionStore((state) => state.backupStatus));
  const { devices } = useDevices();
  const total = devices.length;
  // An empty list counts as not known yet, so no "0" is shown.
  if (total === 0) return { alerts, history };
  const unused = devices.filter(isStaleDevice).length;
  // With 5 devices, 2 of them stale, the text names both numbers; with none stale it is just "5".
  const devicesLabel = unused > 0 ? translate("settings.home.devicesWithUnused", { total, unused }) : String(total);
  return { alerts, history, devicesLabel, deviceCount: total };
}

function useAlertsLabel(): SettingsStatus["alerts"] {
  const { permission, enabled } = useNotificationSettingsStore();
  // `void` keeps the promise from React, which takes an effect's return value for its cleanup.
  useEffect(() => void syncNotificationPermission(), []);
  const status = alertsStatus({ supported: isNotificationSupported(), permission, enabled });
  const text = status === "unsupported" ? "notAvailable" : status;
  return { label: translate(`settings.home.status.${text}`), warn: status === "blocked" };
}

function historyStatusOf({ checked, hasBackup, isTrusted }: BackupStatus): SettingsStatus["history"] {
  if (!checked) return undefined;
  // Trust matters only where a backup exists: one that this device doesn't trust gives "notLoaded"
  // and warns.
  const state = hasBackup ? (isTrusted ? "backedUp" : "notLoaded") : "setUp";
  return { label: translate(`settings.home.status.${state}`), warn: state !== "backedUp" };
}
