import { loadWanted } from "./loadWanted.ts";
import { onVisibleOrOnline } from "./onVisibleOrOnline.ts";

/**
 * Starts something whose script loads only now. A load that fails is done again when the line is back or the user looks.
 * The answer ends it, also before it has begun.
 */
export function startLater(load: () => Promise<() => () => void>): () => void {
  let state: "waiting" | "loading" | "done" = "waiting";
  let stop: (() => void) | undefined;

  async function attempt(): Promise<void> {
    if (state !== "waiting") return;
    state = "loading";
    try {
      const start = await loadWanted(load);
      if (state !== "loading") return;
      state = "done";
      stopRetrying();
      stop = start();
    } catch (error) {
      console.warn("[Loading] Couldn't load a part of the app:", error);
      if (state === "loading") state = "waiting";
    }
  }

  const stopRetrying = onVisibleOrOnline(() => void attempt());
  void attempt();
  return () => {
    state = "done";
    stopRetrying();
    stop?.();
  };
}
