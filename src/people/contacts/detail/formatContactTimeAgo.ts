/*
 * Words the age of a timestamp: minutes, then hours, then a date once a full day has passed.
 */
import { APP_LOCALE } from "../../../text/setup.ts";
import { translate } from "../../../text/translate.ts";

export function formatContactTimeAgo(time: number, now: number): string {
  // Rounds down, so 59.9 minutes read as 59; a time ahead of now turns negative and reads as just
  // now.
  const minutes = Math.floor((now - time) / 60_000);
  if (minutes < 1) return translate("contacts.detail.justNow");
  if (minutes < 60) return translate("contacts.detail.minutesAgo", { count: minutes });
  if (minutes < 24 * 60) return translate("contacts.detail.hoursAgo", { count: Math.floor(minutes / 60) });
  return new Date(time).toLocaleDateString(APP_LOCALE, { month: "short", day: "numeric" });
}
