/** As long as people need to see that something else stands there now. */
const UNSEEN_MS = 300;

/**
 * Requests come and go while others are being read, and move those. Whoever presses at that moment means what stood there
 * before: what has just come or moved takes no press.
 */
export function holdMovedPresses(element: HTMLElement | null): (() => void) | undefined {
  const page = element?.closest("main");
  if (!element || !page) return undefined;
  const topNow = (): number => element.getBoundingClientRect().top;
  let top: number | undefined;
  const look = (): void => {
    const last = top;
    top = topNow();
    if (top !== last) element.animate({ pointerEvents: ["none", "none"] }, UNSEEN_MS);
  };
  look();
  const changes = new MutationObserver(look);
  changes.observe(page, { childList: true, characterData: true, subtree: true });
  // Who scrolls knows that things move.
  const onScroll = () => void (top = topNow());
  page.addEventListener("scroll", onScroll, { capture: true, passive: true });
  return () => {
    changes.disconnect();
    page.removeEventListener("scroll", onScroll, { capture: true });
  };
}
