import { useSyncExternalStore } from "react";
import { computeMobileLayout, isAlwaysMobile } from "./mobileLayout.ts";

function followWindow(changed: () => void): () => void {
  if (isAlwaysMobile()) return () => {};
  addEventListener("resize", changed);
  return () => removeEventListener("resize", changed);
}

/** True while the phone layout is due. */
export function useIsMobileLayout(): boolean {
  return useSyncExternalStore(followWindow, computeMobileLayout);
}
