import { isRecord } from "../values/isRecord.ts";
import { pause } from "../waiting/pause.ts";

const REPETITIONS = 3;
const DEFAULT_WAIT_MS = 1000;
const MAX_WAIT_MS = 60_000;
const EXTRA_WAIT_MS = 100;

/** Runs one request, and repeats it after the wait that a server busy with a burst of them asks for. */
export async function withRateLimitRetry<Result>(operation: () => Promise<Result>): Promise<Result> {
  for (let repetition = 0; ; repetition += 1) {
    try {
      return await operation();
    } catch (error) {
      const wait = repetition < REPETITIONS ? rateLimitWait(error) : undefined;
      if (wait === undefined) throw error;
      await pause(wait);
    }
  }
}

/** Nothing when the error is another one, or the server wants more time than a user would wait. */
export function rateLimitWait(error: unknown): number | undefined {
  const wait = askedWait(error);
  return wait !== undefined && wait <= MAX_WAIT_MS ? wait + EXTRA_WAIT_MS : undefined;
}

/** How long a server asks to wait; nothing when the error is another one. */
export function askedWait(error: unknown): number | undefined {
  if (!isRecord(error)) return undefined;
  const data = isRecord(error.data) ? error.data : {};
  if (error.httpStatus !== 429 && data.errcode !== "M_LIMIT_EXCEEDED") return undefined;
  const wait = data.retry_after_ms === undefined ? DEFAULT_WAIT_MS : Number(data.retry_after_ms);
  return Number.isFinite(wait) ? Math.max(0, wait) : undefined;
}
