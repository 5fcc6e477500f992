import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";

/** One more try for a message that stayed unreadable, which also asks the backup for its key again. */
export async function decryptAgain(client: MatrixClient, event: MatrixEvent): Promise<void> {
  const crypto = client.getCrypto();
  // `decryptEventIfNeeded` leaves alone what has failed once.
  if (canDecrypt(crypto)) await event.attemptDecryption(crypto, { isRetry: true });
}

/** The library's public type leaves this part of its crypto object out. */
function canDecrypt(crypto: object | undefined): crypto is Parameters<MatrixEvent["attemptDecryption"]>[0] {
  return crypto !== undefined && "decryptEvent" in crypto;
}
