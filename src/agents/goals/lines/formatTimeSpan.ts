/** From one time of day to another; within one hour the end is its minutes alone. */
export function formatTimeSpan(from: string, to: string): string {
  if (from === to) return from;
  const [, hour] = /^(\d{1,2}):\d{2}$/.exec(from) ?? [];
  const [, endHour, minutes] = /^(\d{1,2}):(\d{2})$/.exec(to) ?? [];
  return `${from}–${hour !== undefined && hour === endHour ? minutes : to}`;
}
