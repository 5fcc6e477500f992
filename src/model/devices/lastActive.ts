/*
 * Words the time since a device was last active. Each unit is floored from the one below it, and
 * the checks run from the smallest up, so their order picks the unit.
 */
import { APP_LOCALE } from "../../text/setup.ts";
import { translate } from "../../text/translate.ts";

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** "Active now", "3 hours ago", or the day. */
export function formatDeviceLastActive(lastSeenTs: number | undefined): string {
  if (!lastSeenTs) return translate("settings.devices.lastActiveUnknown");
  const age = Date.now() - lastSeenTs;
  // A time ahead of this clock gives a negative age, which is raised to 1 and so reads as active
  // now.
  const minutes = Math.max(1, Math.floor(age / MINUTE_MS));
  const hours = Math.floor(minutes / 60);
  const days = Math.floor(hours / 24);
  if (minutes < 2) return translate("settings.devices.activeNow");
  if (minutes < 60) return translate("settings.devices.minutesAgo", { count: minutes });
  if (hours < 24) return translate("settings.devices.hoursAgo", { count: hours });
  if (days < 30) return translate("settings.devices.daysAgo", { count: days });
  // Undefined leaves the year out of the date.
  const year = age > 300 * DAY_MS ? "numeric" : undefined;
  const date = new Date(lastSeenTs).toLocaleDateString(APP_LOCALE, { month: "short", day: "numeric", year });
  return translate("settings.devices.lastActiveOn", { date });
}
