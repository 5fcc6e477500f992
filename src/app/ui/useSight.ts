import { type RefObject, useEffect, useState } from "react";
import { useIsMobileLayout } from "./useIsMobileLayout.ts";

/** As the styles have them. */
export const HEIGHTS = { heading: 28, row: 60, phoneRow: 68 };
/** Drawn beyond both edges: for a quick scroll, for the Tab key, and for the few special rows above the others. */
export const MARGIN_PX = 360;
/** Scrolling by less draws nothing anew. */
const STEP_PX = 120;

/** Which part of a long column of rows can be seen, in pixels. */
export interface Sight {
  top: number;
  height: number;
  rowHeight: number;
}

const inSteps = (pixels: number) => pixels - (pixels % STEP_PX);

/** The list is never higher than the window. */
export function useSight(scroller: RefObject<HTMLElement | null>, startAt: number): Sight {
  const rowHeight = useIsMobileLayout() ? HEIGHTS.phoneRow : HEIGHTS.row;
  const [top, setTop] = useState(inSteps(startAt));
  const [height, setHeight] = useState(innerHeight);
  useEffect(() => {
    const list = scroller.current;
    const measure = () => {
      setTop(inSteps(list?.scrollTop ?? 0));
      setHeight(innerHeight);
    };
    if (startAt > 0) measure();
    list?.addEventListener("scroll", measure, { passive: true });
    addEventListener("resize", measure);
    return () => {
      list?.removeEventListener("scroll", measure);
      removeEventListener("resize", measure);
    };
  }, [scroller, startAt]);
  return { top, height, rowHeight };
}
