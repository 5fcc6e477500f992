import { useSyncExternalStore } from "react";
import { computeMobileLayout } from "./mobileLayout.ts";

const views = new Set<() => void>();
/** Known while any view follows it: every message asks, and asking the window is slow. */
let isMobile: boolean | undefined;

function onResize(): void {
  const before = isMobile;
  isMobile = computeMobileLayout();
  if (isMobile !== before) for (const changed of views) changed();
}

function followWindow(changed: () => void): () => void {
  isMobile ??= computeMobileLayout();
  views.add(changed);
  addEventListener("resize", onResize);
  return () => {
    views.delete(changed);
    if (views.size > 0) return;
    removeEventListener("resize", onResize);
    isMobile = undefined;
  };
}

/** True while the phone layout is due. */
export function useIsMobileLayout(): boolean {
  return useSyncExternalStore(followWindow, () => isMobile ?? computeMobileLayout());
}
