import { readRefusal } from "./readRefusal.ts";

/** Whether a request failed for a reason that goes by itself: no connection, too many requests, a server in trouble. */
export function isPassingFailure(error: unknown): boolean {
  const { status } = readRefusal(error);
  return !status || status === 429 || status >= 500;
}
