import { type RefCallback, useCallback, useState } from "react";

interface Watch {
  observer: IntersectionObserver;
  listeners: Map<Element, (near: boolean) => void>;
}

/** One for all elements of a scrolling area: there may be thousands. */
const watches = new WeakMap<Element, Watch>();

function watchOf(area: Element): Watch {
  const known = watches.get(area);
  if (known) return known;
  const listeners: Watch["listeners"] = new Map();
  const observer = new IntersectionObserver(
    (entries) => entries.forEach(({ target, isIntersecting }) => listeners.get(target)?.(isIntersecting)),
    { root: area, rootMargin: "100% 0px" },
  );
  watches.set(area, { observer, listeners });
  return { observer, listeners };
}

/**
 * Whether an element is within a screen of the visible part of its scrolling area, which is marked by `data-scrolls`.
 * With "once" it stays near from the first time on.
 */
export function useIsNear(lasting?: "once"): [ref: RefCallback<Element>, near: boolean] {
  const [near, setNear] = useState(false);
  const ref = useCallback(
    (element: Element | null) => {
      if (!element) return undefined;
      const { observer, listeners } = watchOf(element.closest("[data-scrolls]") ?? document.documentElement);
      listeners.set(element, (now) => (now || !lasting) && setNear(now));
      observer.observe(element);
      return () => {
        observer.unobserve(element);
        listeners.delete(element);
      };
    },
    [lasting],
  );
  return [ref, near];
}
