import { useSyncExternalStore } from "react";
import { useConnectionStatusStore } from "../../app/client/connectionStatusStore.ts";
import { useSlow } from "../../app/waiting/useSlow.ts";
import { CONNECTION_GRACE_MS } from "./connectionStatus.ts";

function watchVisibility(look: () => void): () => void {
  document.addEventListener("visibilitychange", look);
  return () => document.removeEventListener("visibilitychange", look);
}

/** Whether somebody may be looking at this window for news that only another one gets. A short change tells nothing. */
export function usePaused(): boolean {
  const isVisible = useSyncExternalStore(watchVisibility, () => !document.hidden);
  const paused = useConnectionStatusStore((state) => state.paused) && isVisible;
  return useSlow(paused, CONNECTION_GRACE_MS) && paused;
}
