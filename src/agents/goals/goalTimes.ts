import { calendarDay } from "../../app/values/calendarDay.ts";
import { isDate } from "../../app/values/isDate.ts";
import { APP_LOCALE } from "../../text/setup.ts";

const TIME: Intl.DateTimeFormatOptions = { hour: "2-digit", minute: "2-digit" };
const DAY: Intl.DateTimeFormatOptions = { month: "short", day: "numeric" };

const TIME_OF_DAY = new Intl.DateTimeFormat(APP_LOCALE, TIME);
const DAY_OF_YEAR = new Intl.DateTimeFormat(APP_LOCALE, DAY);
const DAY_AND_TIME = new Intl.DateTimeFormat(APP_LOCALE, { ...DAY, ...TIME });

// Another server may stamp an event with a moment that no calendar has.
const formatWith = (format: Intl.DateTimeFormat, time: number): string => (isDate(time) ? format.format(time) : "");

/** "14:05" */
export const formatTimeOfDay = (time: number): string => formatWith(TIME_OF_DAY, time);

/** "3 Mar, 14:05" */
export const formatDayAndTime = (time: number): string => formatWith(DAY_AND_TIME, time);

/** The time of today's, the day of earlier ones. */
export function formatSavedItemTime(time: number, now = Date.now()): string {
  return formatWith(calendarDay(time) === calendarDay(now) ? TIME_OF_DAY : DAY_OF_YEAR, time);
}
