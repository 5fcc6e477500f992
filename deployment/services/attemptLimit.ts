import { Refusal } from "./refusal.ts";

const WINDOW_MS = 60_000;
const MOST_KEYS = 10_000;

/** Lets something happen a number of times a minute for each key, and refuses more. */
export function attemptLimit(perMinute: number): (key: string) => void {
  const times = new Map<string, number[]>();
  return (key) => {
    const now = Date.now();
    // The keys stand in the order of their last try.
    for (const [other, past] of times) {
      if (times.size < MOST_KEYS && (past.at(-1) ?? 0) > now - WINDOW_MS) break;
      times.delete(other);
    }
    const recent = (times.get(key) ?? []).filter((time) => time > now - WINDOW_MS);
    if (recent.length >= perMinute) {
      throw new Refusal(429, "M_LIMIT_EXCEEDED", "Too many tries. Wait a minute.");
    }
    times.delete(key);
    times.set(key, [...recent, now]);
  };
}
