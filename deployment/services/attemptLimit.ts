import { Refusal } from "./refusal.ts";

const MINUTE_MS = 60_000;
const MOST_KEYS = 10_000;

/**
 * Lets one caller do something a number of times a minute for each key, and refuses more. Callers who share a key can do
 * it `most` times together. What the others do leaves each of them less, and who has done least is refused last: so it
 * takes many strangers to keep somebody out.
 */
export function attemptLimit(mostOfOne: number, most = mostOfOne): (key: string, caller?: string) => void {
  const attempts = new Map<string, { caller: string; time: number }[]>();
  return (key, caller = key) => {
    const since = Date.now() - MINUTE_MS;
    // The keys stand in the order of their last attempt.
    for (const [other, past] of attempts) {
      if (attempts.size < MOST_KEYS && (past.at(-1)?.time ?? 0) > since) break;
      attempts.delete(other);
    }
    const recent = (attempts.get(key) ?? []).filter(({ time }) => time > since);
    const own = recent.filter((attempt) => attempt.caller === caller).length;
    if (own / mostOfOne + (recent.length - own) / most >= 1) {
      throw new Refusal(429, "M_LIMIT_EXCEEDED", "Too many tries. Wait a minute.");
    }
    attempts.delete(key);
    attempts.set(key, [...recent, { caller, time: Date.now() }]);
  };
}
