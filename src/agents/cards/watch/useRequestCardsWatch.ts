import { useEffect } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { watchRequestCards } from "./watchRequestCards.ts";

/** Keeps the agents' requests of all chats on file for as long as the client runs. */
export function useRequestCardsWatch(): void {
  // Before the first sync there are neither rooms nor keys.
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  useEffect(() => {
    const client = hasRooms ? getClient() : undefined;
    return client && watchRequestCards(client);
  }, [hasRooms]);
}
