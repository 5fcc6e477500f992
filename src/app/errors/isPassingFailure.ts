import { HTTPError } from "matrix-js-sdk";

/** Whether a request failed for a reason that goes by itself: no connection, too many requests, a server in trouble. */
export function isPassingFailure(error: unknown): boolean {
  if (!(error instanceof HTTPError) || !error.httpStatus) return true;
  return error.httpStatus === 429 || error.httpStatus >= 500;
}
