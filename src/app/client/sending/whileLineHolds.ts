import { onlineManager } from "@tanstack/react-query";

const LOST_AFTER_MS = 5000;

/**
 * Waits for a send, or fails once the line has been lost for some seconds. The library asks for the keys that a message
 * needs for half a minute before it gives up, and the user is to know sooner.
 */
export async function whileLineHolds<Result>(send: Promise<Result>): Promise<Result> {
  const { promise: lost, reject } = Promise.withResolvers<never>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const check = (online: boolean) => {
    clearTimeout(timer);
    if (!online) timer = setTimeout(() => reject(new Error("The line was lost")), LOST_AFTER_MS);
  };
  const stop = onlineManager.subscribe(check);
  check(onlineManager.isOnline());
  try {
    return await Promise.race([send, lost]);
  } finally {
    clearTimeout(timer);
    stop();
  }
}
