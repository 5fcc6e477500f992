import { isDate } from "../../app/values/isDate.ts";
import { APP_LOCALE } from "../../text/setup.ts";

const TIME: Intl.DateTimeFormatOptions = { hour: "2-digit", minute: "2-digit" };

const TIME_OF_DAY = new Intl.DateTimeFormat(APP_LOCALE, TIME);
const DAY_AND_TIME = new Intl.DateTimeFormat(APP_LOCALE, { month: "short", day: "numeric", ...TIME });

// Another server may stamp an event with a moment that no calendar has.
const formatWith = (format: Intl.DateTimeFormat, time: number): string => (isDate(time) ? format.format(time) : "");

/** "14:05", for what stands under its date. */
export const formatTimeOfDay = (time: number): string => formatWith(TIME_OF_DAY, time);

/** "3 Mar, 14:05" */
export const formatDayAndTime = (time: number): string => formatWith(DAY_AND_TIME, time);
