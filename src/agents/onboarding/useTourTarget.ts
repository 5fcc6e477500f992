import { useEffect, useState } from "react";
import { hasBox, isForeignDialogOpen } from "./foreignDialogs.ts";
import type { Rectangle } from "./placeSpotlight.ts";

/** Tells the spotlight to hide: another dialog has the word. */
export const SPOTLIGHT_HIDDEN: Rectangle = { top: -1, left: -1, width: 0, height: 0 };

/** Where the first element that the selectors lead to stands, followed from frame to frame. Nothing while it is out of sight. */
export function useTourTarget(selectors: readonly string[]): Rectangle | undefined {
  const [place, setPlace] = useState<Rectangle | undefined>(SPOTLIGHT_HIDDEN);
  const wanted = selectors.join("\n");
  useEffect(() => {
    let shown: Rectangle | undefined = SPOTLIGHT_HIDDEN;
    let known: Rectangle | undefined;
    let scrolled = false;
    const noteScroll = () => {
      scrolled = true;
    };
    const findPlace = () => {
      const target = findVisibleTarget(wanted ? wanted.split("\n") : []);
      const moved = target && !isSamePlace(known, boxOf(target));
      // The user may scroll away from it. Whatever else takes it off the screen is made up for.
      if (moved && isCutOff(target) && !(known && scrolled)) target.scrollIntoView({ block: "center" });
      known = target && boxOf(target);
      return target && isInSight(target) ? known : undefined;
    };
    let frame = requestAnimationFrame(function look() {
      frame = requestAnimationFrame(look);
      const found = isForeignDialogOpen() ? SPOTLIGHT_HIDDEN : findPlace();
      scrolled = false;
      if (isSamePlace(shown, found)) return;
      shown = found;
      setPlace(found);
    });
    document.addEventListener("scroll", noteScroll, true);
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener("scroll", noteScroll, true);
    };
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

/** Pages scroll under their heads, so that an element can be inside the screen and still not be seen. */
function isInSight(element: Element): boolean {
  const { top, left, width, height } = element.getBoundingClientRect();
  const there = document.elementsFromPoint(left + width / 2, top + height / 2);
  return element.contains(there.find((one) => !one.closest("[data-tour]")) ?? null);
}

function isSamePlace(a: Rectangle | undefined, b: Rectangle | undefined): boolean {
  if (!a || !b) return a === b;
  return a.top === b.top && a.left === b.left && a.width === b.width && a.height === b.height;
}
