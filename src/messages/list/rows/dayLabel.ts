import { calendarDay } from "../../../app/values/calendarDay.ts";
import { APP_LOCALE } from "../../../text/setup.ts";
import { translate } from "../../../text/translate.ts";

const THIS_YEAR = new Intl.DateTimeFormat(APP_LOCALE, { month: "short", day: "numeric" });
const OTHER_YEAR = new Intl.DateTimeFormat(APP_LOCALE, { month: "short", day: "numeric", year: "numeric" });

/** `today` is the number of the day on the calendar. */
export function dayLabel(timestamp: number, today: number): string {
  const daysAgo = today - calendarDay(timestamp);
  // Another server may stamp its events with a time that no calendar has.
  if (Number.isNaN(daysAgo)) return "";
  if (daysAgo === 0) return translate("widgets.timeline.today");
  if (daysAgo === 1) return translate("widgets.timeline.yesterday");
  return (new Date(timestamp).getFullYear() === new Date().getFullYear() ? THIS_YEAR : OTHER_YEAR).format(timestamp);
}
