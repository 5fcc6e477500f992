import { isLineLost, onLineBack } from "../onLineBack.ts";
import type { RequestStep } from "../outgoingSteps.ts";

/** As long as the library would go on trying. */
const LIMIT_MS = 30_000;
/** What a message has to wait for: the keys of the others' devices, and its own on the way to them. */
const FOR_KEYS = /\/(keys\/(claim|query)|sendToDevice\/m\.room\.encrypted\/.*)$/;

/**
 * The library asks for keys again after pauses that grow to 16 seconds. A message would wait for the end of one while the
 * line has long been back.
 */
export const sendKeysOnceOnline: RequestStep =
  (_client, pass) =>
  async (...args) => {
    try {
      return await pass(...args);
    } catch (error) {
      // Whoever has ended the request itself doesn't want another.
      const ended = error instanceof DOMException;
      if (ended || !FOR_KEYS.test(args[1]) || !isLineLost()) throw error;
      await lineBack();
      return await pass(...args);
    }
  };

async function lineBack(): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  const stop = onLineBack(resolve);
  // The library doesn't try again after this one.
  const timer = setTimeout(() => reject(new DOMException("The line was lost", "AbortError")), LIMIT_MS);
  try {
    await promise;
  } finally {
    stop();
    clearTimeout(timer);
  }
}
