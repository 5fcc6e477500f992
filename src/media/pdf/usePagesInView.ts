/*
 * Watches the page boxes with three intersection observers and derives the current page and the
 * set of pages to draw. A page joins the set within 800 px of the view and leaves it beyond 2400
 * px. In between it keeps its state, so scrolling to and fro doesn't draw it again each time.
 */
import { useEffect, useState } from "react";
import { pagesIn } from "./zoomAnchor.ts";

const DRAW_MARGIN_PX = 800;
/** A drawn page takes up to 64 MB. */
const KEEP_MARGIN_PX = 2400;
const THRESHOLDS = [0, 0.25, 0.5, 0.75, 1];

const numberOf = ({ target }: IntersectionObserverEntry) => Number(target.getAttribute("data-page"));

/** The page that shows most of itself, and those that are worth a canvas. Hand in the scroller once the pages stand. */
export function usePagesInView(
  scroller: HTMLElement | null,
  pageCount: number,
): { current: number; due: ReadonlySet<number> } {
  const [current, setCurrent] = useState(1);
  // The first two pages are due before an observer has reported.
  const [due, setDue] = useState<ReadonlySet<number>>(() => new Set([1, 2]));

  useEffect(() => {
    if (!scroller || pageCount === 0) return undefined;
    // Observers report only pages that crossed a threshold, so the last ratio of the others has to
    // be remembered.
    const ratios = new Map<number, number>();
    function count(entries: IntersectionObserverEntry[]): void {
      for (const entry of entries) {
        if (entry.isIntersecting) ratios.set(numberOf(entry), entry.intersectionRatio);
        else ratios.delete(numberOf(entry));
      }
      // On equal ratios the lower number wins: with pages 3 and 4 both fully in view, 3 is
      // current. With none in view the last number stays.
      const [most] = [...ratios].toSorted(([a, ratioA], [b, ratioB]) => ratioB - ratioA || a - b);
      if (most) setCurrent(most[0]);
    }
    function draw(entries: IntersectionObserverEntry[]): void {
      const near = entries.filter((entry) => entry.isIntersecting).map(numberOf);
      if (near.length > 0) setDue((before) => new Set([...before, ...near]));
    }
    function free(entries: IntersectionObserverEntry[]): void {
      const far = new Set(entries.filter((entry) => !entry.isIntersecting).map(numberOf));
      if (far.size > 0) setDue((before) => new Set([...before].filter((page) => !far.has(page))));
    }

    // Zoomed in, a narrow page can lie far to the side.
    const within = (margin: number) => ({ root: scroller, rootMargin: `${margin}px` });
    const observers = [
      new IntersectionObserver(count, { root: scroller, threshold: THRESHOLDS }),
      new IntersectionObserver(draw, within(DRAW_MARGIN_PX)),
      new IntersectionObserver(free, within(KEEP_MARGIN_PX)),
    ];
    // Pages are looked up once per run, so a new pageCount has to run this again.
    for (const page of pagesIn(scroller)) for (const observer of observers) observer.observe(page);
    return () => observers.forEach((observer) => observer.disconnect());
  }, [scroller, pageCount]);

  return { current, due };
}
