import { isNativeApp } from "../platform.ts";
import { closeTopOverlay, followCloseStack, hasOpenPanel } from "./closeStack.ts";

/**
 * In a phone's browser, Back closes what lies on top before it leaves the page, as in the phone app. The browser tells a
 * `CloseWatcher` of it, and goes back in the history when there is none: so there is one while any panel is open. A
 * second could be closed together with the first.
 */
export function closePanelsOnBrowserBack(): void {
  if (isNativeApp() || !("CloseWatcher" in window)) return;
  let watcher: CloseWatcher | undefined;

  function watchWhileOpen(): void {
    if (!hasOpenPanel()) return stopWatching();
    if (watcher) return;
    watcher = new CloseWatcher();
    watcher.addEventListener("close", () => {
      watcher = undefined;
      closeTopOverlay();
      // The panel may stay, to ask something first.
      setTimeout(watchWhileOpen);
    });
  }

  function stopWatching(): void {
    watcher?.destroy();
    watcher = undefined;
  }

  followCloseStack(watchWhileOpen);
  // The browser would tell it of Escape too. That key has its own meaning in each place.
  const leaveToPage = ({ key }: KeyboardEvent) => {
    if (key !== "Escape" || !watcher) return;
    stopWatching();
    setTimeout(watchWhileOpen);
  };
  addEventListener("keydown", leaveToPage, true);
}
