import { ClientEvent, EventStatus, type MatrixClient, RoomEvent, type SyncStateData } from "matrix-js-sdk";
import { useEffect, useSyncExternalStore } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useConnectionStatusStore } from "../../app/client/connectionStatusStore.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { CONNECTION_GRACE_MS, createConnectionStatus } from "./connectionStatus.ts";
import { createResumeRetry, isFailing } from "./resumeRetry.ts";

const CLIENT_LOOKUP_MS = 500;
/** After a failure the client rests for up to seven seconds: without a try before, the shortest glitch would show. */
const LAST_QUIET_TRY_MS = CONNECTION_GRACE_MS - 1500;

/** The client exists a little later than the shell, and until one is ready, the next start may replace it. */
function lookForClient(look: () => void): () => void {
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
  let lastQuietTry: ReturnType<typeof setTimeout> | undefined;

  function onSync(state: string, previous: string | null, data?: SyncStateData): void {
    if (!isFailing(state)) clearTimeout(lastQuietTry);
    else if (!isFailing(previous)) lastQuietTry = setTimeout(() => client.retryImmediately(), LAST_QUIET_TRY_MS);
    const fresh = (state === "SYNCING" || state === "PREPARED") && data?.nextSyncToken && !data.fromCache;
    if (fresh) machine.serverResponded();
    else machine.sync(state);
    resume.sync(state);
  }
  function onLocalEcho(event: { status: EventStatus | null }): void {
    if (event.status === EventStatus.SENT) machine.serverReachable();
  }
  function onVisibility(): void {
    machine.visibilityChanged(document.hidden);
    if (!document.hidden) resume.returned();
  }

  client.on(ClientEvent.Sync, onSync);
  client.on(RoomEvent.LocalEchoUpdated, onLocalEcho);
  document.addEventListener("visibilitychange", onVisibility);
  window.addEventListener("online", machine.deviceOnline);
  window.addEventListener("offline", machine.deviceOffline);
  if (!navigator.onLine) machine.deviceOffline();
  else {
    const state = client.getSyncState();
    if (state) machine.sync(state);
  }

  return () => {
    machine.stop();
    clearTimeout(lastQuietTry);
    setStatus(null);
    client.off(ClientEvent.Sync, onSync);
    client.off(RoomEvent.LocalEchoUpdated, onLocalEcho);
    document.removeEventListener("visibilitychange", onVisibility);
    window.removeEventListener("online", machine.deviceOnline);
    window.removeEventListener("offline", machine.deviceOffline);
  };
}
