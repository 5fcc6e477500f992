/*
 * Turns the change events of a verification request into one promise, which settles once and then
 * leaves neither a listener nor a timer behind.
 */
import {
  type VerificationRequest,
  VerificationPhase,
  VerificationRequestEvent,
} from "matrix-js-sdk/lib/crypto-api/index.js";

const TEN_MINUTES = 10 * 60 * 1000;

/** Waits until a verification has come far enough. Fails when either side cancels it, or after a while. */
export function waitForVerificationPhase(
  request: VerificationRequest,
  reached: (request: VerificationRequest) => boolean,
  timeout = TEN_MINUTES,
): Promise<void> {
  return new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      request.off(VerificationRequestEvent.Change, check);
    };
    const fail = (message: string) => {
      stop();
      reject(new Error(message));
    };
    const check = () => {
      if (request.phase === VerificationPhase.Cancelled) {
        // The cancellation code becomes the error's message, and deviceApprovalErrorText picks the
        // user's text by it.
        fail(request.cancellationCode ?? "Device approval cancelled");
      } else if (reached(request)) {
        stop();
        resolve();
      }
    };
    const timer = setTimeout(() => fail("Device approval timed out"), timeout);
    request.on(VerificationRequestEvent.Change, check);
    // The phase may already be reached, and then no further event need come. This has to follow
    // the timer, which stop() clears.
    check();
  });
}
