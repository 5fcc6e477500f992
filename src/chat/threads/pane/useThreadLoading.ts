import { useEffect, useRef } from "react";
import { type ThreadFetchStatus, useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { ensureThreadLoaded } from "../loading/ensureThreadLoaded.ts";

const FIRST_RETRY_MS = 4000;

/** Loads a thread as long as it is open, and tells how far that is. */
export function useThreadLoading(roomId: string, rootId: string, hasReplies: boolean): ThreadFetchStatus {
  const status = useThreadsStore((state) => state.getFetchStatus(roomId, rootId));
  useEffect(() => loadThread(roomId, rootId), [roomId, rootId]);
  useEffect(() => (status === "idle" ? loadThread(roomId, rootId) : undefined), [roomId, rootId, status]);

  // With some replies in sight, nothing says that others are missing, or offers to load them.
  const incomplete = status === "error" && hasReplies;
  const retries = useRef(0);
  useEffect(() => {
    if (!incomplete) return undefined;
    const timer = setTimeout(() => loadThread(roomId, rootId), FIRST_RETRY_MS * 2 ** retries.current);
    retries.current += 1;
    return () => clearTimeout(timer);
  }, [roomId, rootId, incomplete]);
  return status;
}

export function loadThread(roomId: string, rootId: string): void {
  // The thread's fetch status tells the user of a failure.
  ensureThreadLoaded(roomId, rootId).catch(() => undefined);
}
