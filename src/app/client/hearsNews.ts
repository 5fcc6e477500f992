import { type MatrixClient, SyncState } from "matrix-js-sdk";

/** Whether what happens elsewhere, such as a deletion, is known here a moment later. */
export const hearsNews = (client: MatrixClient): boolean =>
  navigator.onLine && client.getSyncState() === SyncState.Syncing;
