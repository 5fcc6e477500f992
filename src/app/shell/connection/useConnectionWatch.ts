/*
 * Turns events of the Matrix client, the browser and the page into one connection status in a
 * shared store. The hook finds the current client and runs one watch per client; React tears the
 * old watch down before it starts another. Within a watch, a status machine decides what the store
 * shows, while a separate helper retries the connection when the user comes back to the page.
 */
import { ClientEvent, EventStatus, type MatrixClient, RoomEvent, type SyncStateData } from "matrix-js-sdk";
import { useEffect, useSyncExternalStore } from "react";
import { getClient } from "../../client/clientState.ts";
import { useSessionStore } from "../../session/sessionStore.ts";
import { useConnectionStatusStore } from "../../stores/connectionStatusStore.ts";
import { createConnectionStatus } from "./connectionStatus.ts";
import { createResumeRetry } from "./resumeRetry.ts";

const CLIENT_LOOKUP_MS = 500;

/** The client exists a little later than the shell, and until one is ready, the next start may replace it. */
function lookForClient(look: () => void): () => void {
  // Polled twice a second. Each `look` makes React compare what `getClient` returns with the last
  // value, and only a different client renders anew. Looking comes before the ready check, so the
  // last tick still picks up the client that became ready.
  const timer = setInterval(() => {
    look();
    if (useSessionStore.getState().clientReady) clearInterval(timer);
  }, CLIENT_LOOKUP_MS);
  return () => clearInterval(timer);
}

/** Keeps the connection status store true to what client, browser and page report. */
export function useConnectionWatch(): void {
  // A client that a new start put in its place is noticed when it becomes ready.
  useSessionStore((state) => state.clientReady);
  const client = useSyncExternalStore(lookForClient, getClient);
  useEffect(() => (client ? watchConnection(client) : undefined), [client]);
}

function watchConnection(client: MatrixClient): () => void {
  const { setStatus } = useConnectionStatusStore.getState();
  const machine = createConnectionStatus(setStatus);
  const resume = createResumeRetry(() => client.retryImmediately());

  function onSync(state: string, _previous: string | null, data?: SyncStateData): void {
    // Only a sync with a token that didn't come from the cache proves that the server answered. A
    // "PREPARED" served from stored data goes to the machine as a plain state instead.
    const fresh = (state === "SYNCING" || state === "PREPARED") && data?.nextSyncToken && !data.fromCache;
    if (fresh) machine.serverResponded();
    else machine.sync(state);
    resume.sync(state);
  }
  function onLocalEcho(event: { status: EventStatus | null }): void {
    // A message of one's own that was sent proves the server reachable, even between syncs.
    if (event.status === EventStatus.SENT) machine.serverReachable();
  }
  function onVisibility(): void {
    machine.visibilityChanged(document.hidden);
    if (!document.hidden) resume.returned();
  }

  client.on(ClientEvent.Sync, onSync);
  client.on(RoomEvent.LocalEchoUpdated, onLocalEcho);
  document.addEventListener("visibilitychange", onVisibility);
  // Passed without a wrapper, so that the cleanup can remove the very same functions.
  window.addEventListener("online", machine.deviceOnline);
  window.addEventListener("offline", machine.deviceOffline);
  if (!navigator.onLine) machine.deviceOffline();
  else {
    // The client may have synced before the listeners were attached; its present state makes up
    // for the missed events.
    const state = client.getSyncState();
    if (state) machine.sync(state);
  }

  return () => {
    machine.stop();
    // The store outlives this client, so its last status mustn't linger.
    setStatus(null);
    client.off(ClientEvent.Sync, onSync);
    client.off(RoomEvent.LocalEchoUpdated, onLocalEcho);
    document.removeEventListener("visibilitychange", onVisibility);
    window.removeEventListener("online", machine.deviceOnline);
    window.removeEventListener("offline", machine.deviceOffline);
  };
}
