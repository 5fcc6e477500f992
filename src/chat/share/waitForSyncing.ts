import { SyncState } from "matrix-js-sdk";
import { getClient } from "../../app/client/clientState.ts";

const CHECK_INTERVAL_MS = 500;

let syncing: Promise<void> | undefined;

/** Resolves once a client has synced in this page, however long that takes. */
export function waitForSyncing(): Promise<void> {
  syncing ??= new Promise((resolve) => {
    const timer = setInterval(() => {
      if (getClient()?.getSyncState() !== SyncState.Syncing) return;
      clearInterval(timer);
      resolve();
    }, CHECK_INTERVAL_MS);
  });
  return syncing;
}
