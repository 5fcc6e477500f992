import { ClientEvent, type MatrixClient } from "matrix-js-sdk";
import { isLineLost } from "../onLineBack.ts";

const LOST_AFTER_MS = 5000;

/**
 * Waits for a send, or fails once the line has been lost for some seconds. The library asks for the keys that a message
 * needs for half a minute before it gives up, and the user is to know sooner.
 */
export async function whileLineHolds<Result>(client: MatrixClient, send: Promise<Result>): Promise<Result> {
  const { promise: lost, reject } = Promise.withResolvers<never>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const check = () => {
    if (!navigator.onLine || isLineLost(client)) {
      timer ??= setTimeout(() => reject(new Error("The line was lost")), LOST_AFTER_MS);
    } else {
      clearTimeout(timer);
      timer = undefined;
    }
  };
  const ended = new AbortController();
  client.on(ClientEvent.Sync, check);
  for (const change of ["online", "offline"]) addEventListener(change, check, { signal: ended.signal });
  check();
  try {
    return await Promise.race([send, lost]);
  } finally {
    clearTimeout(timer);
    ended.abort();
    client.off(ClientEvent.Sync, check);
  }
}
