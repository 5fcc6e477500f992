import { ClientEvent, type MatrixClient } from "matrix-js-sdk";

const FIRST_SYNC_MS = 30_000;

/** The copy that a start begins with may be older than what other devices have done since. */
export const hasSynced = (client: MatrixClient): boolean =>
  client.isInitialSyncComplete() && !client.getSyncStateData()?.fromCache;

/** Settles when the client has heard from the server what the account holds. */
export async function waitForInitialSync(client: MatrixClient): Promise<void> {
  if (hasSynced(client)) return;
  await new Promise<void>((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      client.off(ClientEvent.Sync, check);
    };
    const check = () => {
      if (!hasSynced(client)) return;
      stop();
      resolve();
    };
    const timer = setTimeout(() => {
      stop();
      reject(new Error("Still syncing"));
    }, FIRST_SYNC_MS);
    client.on(ClientEvent.Sync, check);
  });
}
