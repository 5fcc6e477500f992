import { pausePresses } from "../../../app/ui/pausePresses.ts";

/** Requests come and go while others are being read, and move those: what has just come or moved takes no press. */
export function holdMovedPresses(element: HTMLElement | null): (() => void) | undefined {
  const page = element?.closest("main");
  if (!element || !page) return undefined;
  const topNow = (): number => element.getBoundingClientRect().top;
  let top: number | undefined;
  const look = (): void => {
    const last = top;
    top = topNow();
    if (top !== last) pausePresses(element);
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
