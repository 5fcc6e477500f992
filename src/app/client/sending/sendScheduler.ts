import { MatrixScheduler } from "matrix-js-sdk";

/**
 * The library's own scheduler has one queue for all rooms, and fails everything in it with the first error. Here each
 * event stands alone and is repeated only when the server asks to slow down: order and all other retries are the app's.
 */
export function createSendScheduler(): MatrixScheduler {
  return new MatrixScheduler(
    (event, attempts, error) =>
      error.httpStatus === 429 ? MatrixScheduler.RETRY_BACKOFF_RATELIMIT(event, attempts, error) : -1,
    (event) => event.getTxnId() ?? null,
  );
}
