import { useEffect, useState } from "react";
import { loadRoomThreads } from "./loadRoomThreads.ts";

/** Brings a room's list of threads up to date while a view shows it, and tells whether the server has answered. */
export function useListedThreads(roomId: string): boolean {
  const [answeredFor, setAnsweredFor] = useState<string>();
  useEffect(() => {
    const closed = new AbortController();
    void loadRoomThreads(roomId, closed.signal).then(() => !closed.signal.aborted && setAnsweredFor(roomId));
    return () => closed.abort();
  }, [roomId]);
  return answeredFor === roomId;
}
