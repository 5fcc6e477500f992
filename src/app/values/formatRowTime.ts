import { APP_LOCALE } from "../../text/setup.ts";

const FORMS = {
  today: { hour: "numeric", minute: "2-digit" },
  thisYear: { month: "short", day: "numeric" },
  earlier: { year: "numeric", month: "short", day: "numeric" },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

/** Making a format takes a hundred times longer than using it. */
const formats: Partial<Record<keyof typeof FORMS, Intl.DateTimeFormat>> = {};

/** The short time of what stands under no date, as a row in a list: the hour for today, else the day. */
export function formatRowTime(timestamp: number, now = Date.now()): string {
  const date = new Date(timestamp);
  if (Number.isNaN(date.getTime())) return "";
  const form = formFor(date, new Date(now));
  formats[form] ??= new Intl.DateTimeFormat(APP_LOCALE, FORMS[form]);
  return formats[form].format(date);
}

function formFor(date: Date, today: Date): keyof typeof FORMS {
  if (date.getFullYear() !== today.getFullYear()) return "earlier";
  return date.getMonth() === today.getMonth() && date.getDate() === today.getDate() ? "today" : "thisYear";
}
