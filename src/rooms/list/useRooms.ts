import { useEffect, useLayoutEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { watchRooms } from "./building/watchRooms.ts";
import { keepChatsOnDevice } from "./kept/saveKeptChats.ts";
import { showKeptChats } from "./kept/showKeptChats.ts";

/** Fills the chat list: from the device at once, then from the client for as long as that runs. */
export function useRooms(): void {
  const userId = useSessionStore((state) => state.userId);
  // A client that is only "ready" has no rooms yet, and would wipe the kept list.
  const hasRooms = useSessionStore((state) => state.cryptoReady);

  useLayoutEffect(() => {
    if (userId) void showKeptChats(userId);
  }, [userId]);

  useEffect(() => {
    const client = getClient();
    if (!hasRooms || !userId || !client) return undefined;
    const stopKeeping = keepChatsOnDevice(userId);
    const stopWatching = watchRooms(client);
    return () => {
      stopWatching();
      stopKeeping();
    };
  }, [hasRooms, userId]);
}
