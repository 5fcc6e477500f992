import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { startSending } from "./startSending.ts";

/** Sends what the user writes, and what earlier pages left unsent. It goes on when the view that started it is gone. */
export function useUnsentMessages(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = getClient();
    if (clientReady && client) startSending(client);
  }, [clientReady]);
}
