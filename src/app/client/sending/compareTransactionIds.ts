/** "m", milliseconds, a dot, and a number that only grows while the page lives. */
const TRANSACTION_ID = /^m(\d+)\.(\d+)$/;

function parts(txnId: string): [time: number, count: number] {
  const match = TRANSACTION_ID.exec(txnId);
  return match ? [Number(match[1]), Number(match[2])] : [0, 0];
}

/** Puts messages into the order in which they were written. */
export function compareTransactionIds(one: string, other: string): number {
  const [oneTime, oneCount] = parts(one);
  const [otherTime, otherCount] = parts(other);
  return oneTime - otherTime || oneCount - otherCount;
}

/** When a message was written. */
export const timeOfTransactionId = (txnId: string): number => parts(txnId)[0];
