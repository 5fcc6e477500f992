/** On the screen. */
export interface Point {
  x: number;
  y: number;
}

/** A spot of a page, as shares of the page's size, and where it has to stay. */
export interface ZoomAnchor extends Point {
  page: Element;
  fx: number;
  fy: number;
}

export const pagesIn = (scroller: Element) => scroller.querySelectorAll<HTMLElement>("[data-page]");

const share = (part: number, whole: number) => Math.min(1, Math.max(0, part / whole));

export function centreOf(scroller: Element): Point {
  const { left, top } = scroller.getBoundingClientRect();
  return { x: left + scroller.clientWidth / 2, y: top + scroller.clientHeight / 2 };
}

/** The spot of the nearest page. */
export function anchorAt(scroller: Element, { x, y }: Point): ZoomAnchor | undefined {
  let anchor: ZoomAnchor | undefined;
  let least = Infinity;
  for (const page of pagesIn(scroller)) {
    const { left, right, top, bottom, width, height } = page.getBoundingClientRect();
    const distance = Math.max(top - y, 0, y - bottom) + Math.max(left - x, 0, x - right);
    if (distance >= least) continue;
    least = distance;
    anchor = { page, x, y, fx: share(x - left, width), fy: share(y - top, height) };
  }
  return anchor;
}

export function scrollBackTo(scroller: Element, { page, x, y, fx, fy }: ZoomAnchor): void {
  const { left, top, width, height } = page.getBoundingClientRect();
  scroller.scrollBy(left + fx * width - x, top + fy * height - y);
}
