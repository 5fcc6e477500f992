import { ClientEvent, EventStatus, type MatrixClient, RoomEvent, type SyncStateData } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { getClient } from "../../client/clientState.ts";
import { useSessionStore } from "../../session/sessionStore.ts";
import { useConnectionStatusStore } from "../../stores/connectionStatusStore.ts";
import { createConnectionStatus } from "./connectionStatus.ts";
import { createResumeRetry } from "./resumeRetry.ts";

const CLIENT_LOOKUP_MS = 500;

/** The client exists a little later than the shell: look until it's there. */
function useRunningClient(): MatrixClient | undefined {
  const clientReady = useSessionStore((state) => state.clientReady);
  const [client, setClient] = useState(getClient);
  useEffect(() => {
    setClient(getClient());
    const timer = setInterval(() => setClient(getClient()), CLIENT_LOOKUP_MS);
    if (getClient()) clearInterval(timer);
    return () => clearInterval(timer);
  }, [clientReady, client]);
  return client;
}

/** Keeps the connection status store true to what client, browser and page report. */
export function useConnectionWatch(): void {
  const client = useRunningClient();
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => (client ? watchConnection(client) : undefined), [client, clientReady]);
}

function watchConnection(client: MatrixClient): () => void {
  const { setStatus } = useConnectionStatusStore.getState();
  const machine = createConnectionStatus(setStatus);
  const resume = createResumeRetry(() => client.retryImmediately());

  function onSync(state: string, _previous: string | null, data?: SyncStateData): void {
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
    setStatus(null);
    client.off(ClientEvent.Sync, onSync);
    client.off(RoomEvent.LocalEchoUpdated, onLocalEcho);
    document.removeEventListener("visibilitychange", onVisibility);
    window.removeEventListener("online", machine.deviceOnline);
    window.removeEventListener("offline", machine.deviceOffline);
  };
}
