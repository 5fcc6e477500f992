import { ClientEvent, type MatrixClient } from "matrix-js-sdk";
import { useSessionStore } from "../session/sessionStore.ts";
import { getClient } from "./clientState.ts";
import { isLineLost } from "./onLineBack.ts";

const FIRST_SYNC_MS = 30_000;

/** The copy that a start begins with may be older than what other devices have done since. */
export const hasSynced = (client: MatrixClient): boolean =>
  client.isInitialSyncComplete() && !client.getSyncStateData()?.fromCache;

/**
 * Settles when the client has heard from the server what the account holds. Where somebody watches a button meanwhile, it
 * fails as soon as there is no line.
 */
export async function waitForInitialSync(client: MatrixClient, { watched = false } = {}): Promise<void> {
  if (hasSynced(client)) return;
  await new Promise<void>((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      client.off(ClientEvent.Sync, check);
      stopFollowing();
    };
    const fail = () => {
      stop();
      reject(new Error("Still syncing"));
    };
    const check = () => {
      if (watched && isLineLost()) fail();
      if (!hasSynced(client)) return;
      stop();
      resolve();
    };
    const timer = setTimeout(fail, FIRST_SYNC_MS);
    client.on(ClientEvent.Sync, check);
    // One that has made way for another never syncs.
    const stopFollowing = useSessionStore.subscribe(() => getClient() !== client && fail());
    check();
  });
}
