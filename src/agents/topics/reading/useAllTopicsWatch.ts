/*
 * Restores the kept topics for the signed-in user, then loads the watcher code on demand and runs
 * it for as long as the component is mounted and the session has its keys.
 */
import { useEffect, useLayoutEffect } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { loadOptional } from "../../../app/waiting/loadOptional.ts";
import { restoreTopicCache } from "./keptTopics.ts";

/** Follows the topics of all chats: the kept ones are there at once, the rest waits until the chats are. */
export function useAllTopicsWatch(): void {
  const userId = useSessionStore((state) => state.userId);
  const hasRooms = useSessionStore((state) => state.cryptoReady);

  // A layout effect runs before the browser paints, so the restored topics are in the first
  // picture.
  useLayoutEffect(() => restoreTopicCache(userId), [userId]);

  useEffect(() => {
    const client = hasRooms ? getClient() : undefined;
    if (!client) return undefined;
    // Joins the cleanup to an import that may still be pending. If the abort comes first, the
    // watch never starts; if it comes later, the abort calls the function that stops the watch.
    const closed = new AbortController();
    loadOptional(() => import("./watchAllTopics.ts")).then(
      ({ watchAllTopics }) => {
        if (!closed.signal.aborted) closed.signal.addEventListener("abort", watchAllTopics(client));
      },
      (error: unknown) => console.warn("[topics] Only open chats are followed:", error),
    );
    return () => closed.abort();
  }, [hasRooms]);
}
