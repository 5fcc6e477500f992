import { onlineManager } from "@tanstack/react-query";
import { ClientEvent, type MatrixClient, SyncState } from "matrix-js-sdk";

const FAILING: ReadonlySet<SyncState | null> = new Set([SyncState.Reconnecting, SyncState.Error]);

/** Whether the browser or the client has noticed that there is no way to the server. */
export const isLineLost = (): boolean => !onlineManager.isOnline();

/** Calls back whenever there is a line again. The answer ends that. */
export const onLineBack = (callback: () => void): (() => void) =>
  onlineManager.subscribe((online) => online && callback());

/** The client's sync knows best, but a running one can outlast an outage of which only the browser hears. */
export function followLine(client: MatrixClient): void {
  onlineManager.setEventListener((setOnline) => {
    const tell = () => setOnline(navigator.onLine && !FAILING.has(client.getSyncState()));
    const ended = new AbortController();
    for (const change of ["online", "offline"]) addEventListener(change, tell, { signal: ended.signal });
    client.on(ClientEvent.Sync, tell);
    tell();
    return () => {
      ended.abort();
      client.off(ClientEvent.Sync, tell);
    };
  });
}
