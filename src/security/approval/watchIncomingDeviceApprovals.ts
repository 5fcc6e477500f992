import type { MatrixClient } from "matrix-js-sdk";
import { CryptoEvent, VerificationPhase, type VerificationRequest } from "matrix-js-sdk/lib/crypto-api/index.js";

const POLL_MS = 2000;

const keyOf = (request: VerificationRequest) =>
  request.transactionId ?? `${request.otherUserId}:${request.otherDeviceId ?? "unknown"}:${request.phase}`;

/** Tells of each device of the account that asks to be let in, once. Gives the function that ends the watch. */
export function watchIncomingDeviceApprovals(
  client: MatrixClient,
  onRequest: (request: VerificationRequest) => void,
): () => void {
  const userId = client.getUserId();
  if (!userId) return () => {};

  const seen = new Set<string>();
  const consider = (request: VerificationRequest) => {
    const key = keyOf(request);
    if (seen.has(key)) return;
    seen.add(key);
    const isOver = request.phase === VerificationPhase.Done || request.phase === VerificationPhase.Cancelled;
    if (request.isSelfVerification && !request.initiatedByMe && !isOver) onRequest(request);
  };
  // A request may have come in before anybody listened.
  const poll = () => client.getCrypto()?.getVerificationRequestsToDeviceInProgress(userId).forEach(consider);

  client.on(CryptoEvent.VerificationRequestReceived, consider);
  const timer = setInterval(poll, POLL_MS);
  poll();
  return () => {
    clearInterval(timer);
    client.off(CryptoEvent.VerificationRequestReceived, consider);
  };
}
