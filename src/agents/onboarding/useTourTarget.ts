import { useEffect, useState } from "react";
import { hasBox, isForeignDialogOpen } from "./foreignDialogs.ts";
import type { Rectangle } from "./placeSpotlight.ts";

/** Tells the spotlight to hide: another dialog has the word. */
export const SPOTLIGHT_HIDDEN: Rectangle = { top: -1, left: -1, width: 0, height: 0 };

/** Where the first element that the selectors lead to stands, followed from frame to frame. */
export function useTourTarget(selectors: readonly string[]): Rectangle | undefined {
  const [place, setPlace] = useState<Rectangle | undefined>(SPOTLIGHT_HIDDEN);
  const wanted = selectors.join("\n");
  useEffect(() => {
    let known: Rectangle | undefined = SPOTLIGHT_HIDDEN;
    let frame = requestAnimationFrame(function look() {
      frame = requestAnimationFrame(look);
      const target = isForeignDialogOpen() ? SPOTLIGHT_HIDDEN : findVisibleTarget(wanted ? wanted.split("\n") : []);
      const found = target instanceof Element ? boxOf(target) : target;
      if (isSamePlace(known, found)) return;
      known = found;
      setPlace(found);
      if (target instanceof Element && isCutOff(target)) target.scrollIntoView({ block: "center" });
    });
    return () => cancelAnimationFrame(frame);
  }, [wanted]);
  return place;
}

/** The first match with a box on the page, the earlier selectors before the later. */
export function findVisibleTarget(selectors: readonly string[]): Element | undefined {
  return selectors.flatMap((selector) => [...document.querySelectorAll(selector)]).find(hasBox);
}

function boxOf(element: Element): Rectangle {
  const { top, left, width, height } = element.getBoundingClientRect();
  return { top, left, width, height };
}

function isCutOff(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect();
  return top < 0 || bottom > window.innerHeight;
}

function isSamePlace(a: Rectangle | undefined, b: Rectangle | undefined): boolean {
  if (!a || !b) return a === b;
  return a.top === b.top && a.left === b.left && a.width === b.width && a.height === b.height;
}
