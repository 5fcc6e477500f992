const RESUME_RETRY_WINDOW_MS = 30_000;

export const isFailing = (syncState: string | null): boolean => syncState === "RECONNECTING" || syncState === "ERROR";

/** Retries the sync when the app returns to the foreground, and once more if it then still fails. */
export function createResumeRetry(retry: () => void, windowMs = RESUME_RETRY_WINDOW_MS, now: () => number = Date.now) {
  let returnedAt = 0;
  let used = true;
  return {
    returned(): void {
      returnedAt = now();
      used = false;
      retry();
    },
    sync(state: string): void {
      if (used || !isFailing(state) || now() - returnedAt > windowMs) return;
      used = true;
      retry();
    },
  };
}
