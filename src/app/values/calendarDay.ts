const DAY_MS = 86_400_000;

/** The number of the day on the user's calendar: the same for all times of one day, and one more for the next. */
export function calendarDay(timestamp: number): number {
  const date = new Date(timestamp);
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / DAY_MS;
}
