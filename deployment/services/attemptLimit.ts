import { networkOf } from "../front/callerOf.ts";
import { Refusal } from "./refusal.ts";

const MINUTE_MS = 60_000;
const KNOWN_MS = 10 * MINUTE_MS;
const MOST_KEYS = 10_000;

/** Lets something happen a number of times a minute for each key, and refuses more. */
export function attemptLimit(perMinute: number): (key: string) => void {
  const isAllowed = allowance(perMinute);
  return (key) => {
    if (!isAllowed(key)) throw new Refusal(429, "M_LIMIT_EXCEEDED", "Too many tries. Wait a minute.");
  };
}

/**
 * The same for something that many callers share. Who hasn't tried lately draws on a share of its own: otherwise a few
 * strangers could use everything up, and keep everybody out.
 */
export function sharedLimit(perMinute: number): (caller: string, key: string) => void {
  const isNewcomer = allowance(1, KNOWN_MS);
  const countNewcomer = attemptLimit(perMinute);
  const countKnown = attemptLimit(perMinute);
  return (caller, key) => (isNewcomer(`${networkOf(caller)} ${key}`) ? countNewcomer : countKnown)(key);
}

/** Tells whether something may happen once more for a key, and counts it then. */
function allowance(most: number, windowMs = MINUTE_MS): (key: string) => boolean {
  const times = new Map<string, number[]>();
  return (key) => {
    const now = Date.now();
    // The keys stand in the order of their last try.
    for (const [other, past] of times) {
      if (times.size < MOST_KEYS && (past.at(-1) ?? 0) > now - windowMs) break;
      times.delete(other);
    }
    const recent = (times.get(key) ?? []).filter((time) => time > now - windowMs);
    if (recent.length >= most) return false;
    times.delete(key);
    times.set(key, [...recent, now]);
    return true;
  };
}
