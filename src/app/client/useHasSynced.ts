import { ClientEvent } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { useSessionStore } from "../session/sessionStore.ts";
import { getClient } from "./clientState.ts";
import { hasSynced } from "./waitForInitialSync.ts";

/** True once the client has heard from the server since the view came; it stays so when the connection goes. */
export function useHasSynced(): boolean {
  const clientReady = useSessionStore((state) => state.clientReady);
  const [synced, setSynced] = useState(false);
  useEffect(() => {
    const client = clientReady && !synced ? getClient() : undefined;
    if (!client) return undefined;
    const check = () => setSynced(hasSynced(client));
    check();
    client.on(ClientEvent.Sync, check);
    return () => {
      client.off(ClientEvent.Sync, check);
    };
  }, [clientReady, synced]);
  return synced;
}
