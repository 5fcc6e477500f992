const SETTLE_MS = 500;
const FIRST_RETRY_MS = 5000;
const LONGEST_RETRY_MS = 60_000;

interface ReceiptSender {
  /** Sends once things have stood still for a moment, and again and again while that fails. */
  request(send: () => Promise<void>): void;
  /** The user looks away: nothing more goes out until the next request. */
  cancel(): void;
}

export function makeReceiptSender(): ReceiptSender {
  let wanted: (() => Promise<void>) | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let inFlight = false;
  let retryMs = FIRST_RETRY_MS;

  function attemptIn(milliseconds: number): void {
    clearTimeout(timer);
    timer = setTimeout(() => void attempt(), milliseconds);
  }

  async function attempt(): Promise<void> {
    const send = wanted;
    if (inFlight || !send) return;
    inFlight = true;
    try {
      await send();
      retryMs = FIRST_RETRY_MS;
      // On a slow line more has been read meanwhile.
      if (wanted !== send) attemptIn(SETTLE_MS);
    } catch (error) {
      console.error("[ChatView] Failed to send read receipt:", error);
      attemptIn(retryMs + SETTLE_MS);
      retryMs = Math.min(2 * retryMs, LONGEST_RETRY_MS);
    } finally {
      inFlight = false;
    }
  }

  return {
    request(send) {
      wanted = send;
      attemptIn(SETTLE_MS);
    },
    cancel() {
      wanted = undefined;
      clearTimeout(timer);
    },
  };
}
