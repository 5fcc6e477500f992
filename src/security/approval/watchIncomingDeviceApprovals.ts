import { ClientEvent, EventType, type MatrixClient, type ReceivedToDeviceMessage } from "matrix-js-sdk";
import type { CryptoBackend } from "matrix-js-sdk/lib/common-crypto/CryptoBackend.js";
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
  const ended = new Set<unknown>();
  // The crypto module drops the question of a device that it hasn't heard of yet, and nobody would ask it again. It drops
  // the question's end as well, which a device that was asleep gets at the same moment.
  const hearAgain = ({ message }: ReceivedToDeviceMessage) => {
    if (message.sender !== userId) return;
    if (message.type === EventType.KeyVerificationCancel) ended.add(message.content.transaction_id);
    if (message.type !== EventType.KeyVerificationRequest) return;
    hearOnceKnown(client, message, ended).catch((error: unknown) =>
      console.warn("[DeviceApproval] Couldn't learn of the device that asks:", error),
    );
  };
  // A request may have come in before anybody listened.
  const poll = () => client.getCrypto()?.getVerificationRequestsToDeviceInProgress(userId).forEach(consider);

  client.on(CryptoEvent.VerificationRequestReceived, consider);
  client.on(ClientEvent.ReceivedToDeviceMessage, hearAgain);
  const timer = setInterval(poll, POLL_MS);
  poll();
  return () => {
    clearInterval(timer);
    client.off(CryptoEvent.VerificationRequestReceived, consider);
    client.off(ClientEvent.ReceivedToDeviceMessage, hearAgain);
  };
}

async function hearOnceKnown(
  client: MatrixClient,
  message: ReceivedToDeviceMessage["message"],
  ended: ReadonlySet<unknown>,
): Promise<void> {
  // The library keeps this side of its encryption out of the public type.
  const crypto = client.getCrypto() as CryptoBackend | undefined;
  const heard = crypto?.getVerificationRequestsToDeviceInProgress(message.sender);
  if (!heard || heard.some(({ transactionId }) => transactionId === message.content.transaction_id)) return;
  // Brings the own devices up to date.
  await crypto?.userHasCrossSigningKeys();
  if (ended.has(message.content.transaction_id)) return;
  // Read this way, the number of keys that the server has left isn't taken for none.
  await crypto?.processSyncChanges({ toDeviceEvents: [message], useMsc4186: true });
}
