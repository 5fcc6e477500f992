import { useEffect, useState, useSyncExternalStore } from "react";
import { useConnectionStatusStore } from "../../app/client/connectionStatusStore.ts";
import { CONNECTION_GRACE_MS } from "./connectionStatus.ts";

/** A press gives its window the focus first, which ends the pause, and must still find here what it was meant for. */
const GOES_AFTER_MS = 300;

function watchVisibility(look: () => void): () => void {
  document.addEventListener("visibilitychange", look);
  return () => document.removeEventListener("visibilitychange", look);
}

/** Whether somebody may be looking at this window for news that only another one gets. A short change tells nothing. */
export function usePaused(): boolean {
  const isVisible = useSyncExternalStore(watchVisibility, () => !document.hidden);
  const paused = useConnectionStatusStore((state) => state.paused) && isVisible;
  const [shown, setShown] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setShown(paused), paused ? CONNECTION_GRACE_MS : GOES_AFTER_MS);
    return () => clearTimeout(timer);
  }, [paused]);
  return shown;
}
