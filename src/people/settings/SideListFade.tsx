/*
 * Wraps a scrolling list and marks it with data-more while part of it lies below the visible area,
 * for the styles to act on.
 */
import { type ReactNode, useEffect, useState } from "react";

/**
 * With 500 px scrolled and visible together, a height of 504 counts as the end and 505 as more.
 */
const SLACK_PX = 4;

/** The dialog's side list. It fades out at its foot while there is more below. */
export function SideListFade({ children }: { children: ReactNode }) {
  // State and not a ref object, so the effect runs again when the element appears.
  const [list, setList] = useState<HTMLElement | null>(null);
  const [more, setMore] = useState(false);
  useEffect(() => {
    if (!list) return undefined;
    const measure = () => setMore(list.scrollTop + list.clientHeight < list.scrollHeight - SLACK_PX);
    const sizes = new ResizeObserver(measure);
    // The children are watched too, because a list with a fixed height keeps its size when its
    // content grows. Observing also triggers a first callback, which gives the initial
    // measurement.
    for (const element of [list, ...list.children]) sizes.observe(element);
    list.addEventListener("scroll", measure, { passive: true });
    return () => {
      sizes.disconnect();
      list.removeEventListener("scroll", measure);
    };
  }, [list]);
  return (
    <div className="side-list" ref={setList} data-more={more}>
      {children}
    </div>
  );
}
