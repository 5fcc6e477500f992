import { isNativeApp } from "../platform.ts";
import { closeTopOverlay, followCloseStack, hasOpenPanel } from "./closeStack.ts";

/**
 * In a phone's browser, Back closes what lies on top before it leaves the page, as in the phone app. The browser tells a
 * `CloseWatcher` of it, and goes back in the history when there is none: so there is one while any panel is open. A
 * second could be closed together with the first.
 */
export function closePanelsOnBrowserBack(): void {
  // With a mouse, Back is a button of the browser's window and means the page.
  if (isNativeApp() || !("CloseWatcher" in window) || !matchMedia("(pointer: coarse)").matches) return;
  let watcher: CloseWatcher | undefined;
  let isEscapeDown = false;

  function watchWhileOpen(): void {
    if (!hasOpenPanel()) return stopWatching();
    if (watcher || isEscapeDown) return;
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
  // The browser would tell it of Escape too, until the key is up again. That key has its own meaning in each place.
  const onKey = ({ key, type, isTrusted }: KeyboardEvent) => {
    // Dialogs are closed by an Escape that nobody has pressed.
    if (key !== "Escape" || !isTrusted) return;
    isEscapeDown = type === "keydown";
    if (isEscapeDown) stopWatching();
    else setTimeout(watchWhileOpen);
  };
  addEventListener("keydown", onKey, true);
  addEventListener("keyup", onKey, true);
}
