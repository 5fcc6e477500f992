/*
 * Measures on a fake clock when a refused request is repeated, and which error comes out when it
 * isn't.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { withRateLimitRetry } from "./rateLimit.ts";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const limited = (retry_after_ms?: unknown) =>
  Object.assign(new Error("Too many"), { httpStatus: 429, data: { errcode: "M_LIMIT_EXCEEDED", retry_after_ms } });

/** The times of all attempts, for a server that refuses the first ones with the given errors. */
async function attemptsFor(refusals: Error[]): Promise<{ times: number[]; failure?: unknown }> {
  const begin = Date.now();
  const times: number[] = [];
  const outcome = withRateLimitRetry(async () => {
    // The attempts so far choose the refusal. Past the end of the list there is none, and the
    // request succeeds.
    const refusal = refusals[times.length];
    times.push(Date.now() - begin);
    if (refusal) throw refusal;
  }).then(
    () => ({ times }),
    (failure: unknown) => ({ times, failure }),
  );
  // Also runs the timers that later attempts set, and lets promises settle between them.
  await vi.runAllTimersAsync();
  return await outcome;
}

// Each wait is the server's plus 100 ms: 2000 gives 2100, a missing time counts as 1000, and -5 is
// raised to 0.
test.each([
  ["waits as long as the server asks, and a little more", [limited(2000)], [0, 2100]],
  ["waits a second when the server names no time", [limited(), limited()], [0, 1100, 2200]],
  ["repeats soon after a time in the past", [limited(-5)], [0, 100]],
  ["still waits for a whole minute", [limited(60_000)], [0, 60_100]],
])("%s", async (_name, refusals, times) => {
  expect(await attemptsFor(refusals)).toEqual({ times });
});

// The limit applies before the 100 ms are added, so 60,000 is waited for and 60,001 isn't. Three
// repetitions make four attempts.
test.each([
  ["another error", [new Error("Forbidden")], 1],
  ["a longer wait than a minute", [limited(60_001)], 1],
  ["a wait that is no number", [limited("soon")], 1],
  ["the fourth refusal", [limited(0), limited(0), limited(0), limited(0)], 4],
])("passes on %s", async (_name, refusals, attempts) => {
  const { times, failure } = await attemptsFor(refusals);
  expect(times).toHaveLength(attempts);
  expect(failure).toBe(refusals.at(-1));
});
