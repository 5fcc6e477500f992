import { useEffect } from "react";
import { useAnswer } from "../../../app/client/answers.ts";
import { type ThreadFetchStatus, useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { ensureThreadLoaded } from "../loading/ensureThreadLoaded.ts";

/** Loads a thread as long as it is open, and tells how far that is. */
export function useThreadLoading(roomId: string, rootId: string): ThreadFetchStatus {
  const status = useThreadsStore((state) => state.getFetchStatus(roomId, rootId));
  const { refetch } = useAnswer({
    queryKey: ["thread", roomId, rootId],
    queryFn: () => ensureThreadLoaded(roomId, rootId).then(() => null),
    // What is loaded costs no request.
    staleTime: 0,
  });
  const isOutdated = status === "idle";
  useEffect(() => {
    if (isOutdated) void refetch();
  }, [isOutdated, refetch]);
  return status;
}

export function retryThread(roomId: string, rootId: string): void {
  useThreadsStore.getState().setFetchStatus(roomId, rootId, "loading");
  // The thread's status tells the user of a failure.
  ensureThreadLoaded(roomId, rootId).catch(() => undefined);
}
