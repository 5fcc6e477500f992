import { ClientEvent, type MatrixClient, SyncState } from "matrix-js-sdk";

const FAILING: ReadonlySet<SyncState | null> = new Set([SyncState.Reconnecting, SyncState.Error]);

/** Whether the client has noticed that the server doesn't answer. */
export const isLineLost = (client: MatrixClient): boolean => FAILING.has(client.getSyncState());

/**
 * Calls back whenever the server answers again after an outage, and when the browser goes online: a running sync can
 * outlast an outage in which everything else failed. The answer ends that.
 */
export function onLineBack(client: MatrixClient, callback: () => void): () => void {
  const onSync = (state: SyncState, before: SyncState | null) => {
    if (FAILING.has(before) && !FAILING.has(state) && state !== SyncState.Stopped) callback();
  };
  client.on(ClientEvent.Sync, onSync);
  window.addEventListener("online", callback);
  return () => {
    client.off(ClientEvent.Sync, onSync);
    window.removeEventListener("online", callback);
  };
}
