import { untilAnswered } from "../../app/client/answers.ts";

const SETTLE_MS = 500;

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

  async function attempt(): Promise<void> {
    if (inFlight) return;
    inFlight = true;
    let sent: typeof wanted;
    await untilAnswered(async () => {
      sent = wanted;
      await sent?.();
    });
    inFlight = false;
    // On a slow line more has been read meanwhile.
    if (wanted !== sent) attemptSoon();
  }

  function attemptSoon(): void {
    clearTimeout(timer);
    timer = setTimeout(() => void attempt(), SETTLE_MS);
  }

  return {
    request(send) {
      wanted = send;
      attemptSoon();
    },
    cancel() {
      wanted = undefined;
      clearTimeout(timer);
    },
  };
}
