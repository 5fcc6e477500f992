import { APP_LOCALE } from "../../text/setup.ts";

const TIME_FORMAT = new Intl.DateTimeFormat(APP_LOCALE, { hour: "numeric", minute: "2-digit" });

/**
 * The time of a message that stands under its date; what stands alone has `formatRowTime`. Another server may stamp an event
 * with a moment that no calendar has.
 */
export function formatMessageTime(timestamp: number): string {
  const date = new Date(timestamp);
  return Number.isNaN(date.getTime()) ? "" : TIME_FORMAT.format(date);
}
