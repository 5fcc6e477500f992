import type { BackupStatus } from "../../app/session/backupStatus.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isStaleDevice } from "../../signin/devices/deviceEntry.ts";
import { useDevices } from "../../signin/devices/useDevices.ts";
import { translate } from "../../text/translate.ts";

/** What the rows of the settings home say. What isn't known yet is left out. */
interface SettingsStatus {
  history?: { label: string; warn: boolean };
  devicesLabel?: string;
  deviceCount?: number;
}

export function useSettingsStatus(): SettingsStatus {
  const history = historyStatusOf(useSessionStore((state) => state.backupStatus));
  const { devices } = useDevices();
  const total = devices.length;
  if (total === 0) return { history };
  const unused = devices.filter(isStaleDevice).length;
  const devicesLabel = unused > 0 ? translate("settings.home.devicesWithUnused", { total, unused }) : String(total);
  return { history, devicesLabel, deviceCount: total };
}

function historyStatusOf({ checked, hasBackup, isTrusted }: BackupStatus): SettingsStatus["history"] {
  if (!checked) return undefined;
  const state = hasBackup ? (isTrusted ? "backedUp" : "notLoaded") : "setUp";
  return { label: translate(`settings.home.status.${state}`), warn: state !== "backedUp" };
}
