import { isDate } from "../../../app/values/isDate.ts";
import { useNow } from "../../../app/waiting/useNow.ts";

interface TimeLeftProps {
  expiresAt: number;
  format(expiresAt: number, now: number): string;
}

/** The only part of a card that is drawn again as time passes. */
export function TimeLeft({ expiresAt, format }: TimeLeftProps) {
  const now = useNow();
  // Some agents never stop waiting, and say so with a time beyond all calendars.
  return isDate(expiresAt) && <time>{format(expiresAt, now)}</time>;
}
