import { useLayoutEffect, useState } from "react";
import { clampPdfZoom, fitZoom } from "./pdfZoom.ts";
import { anchorAt, centreOf, type Point, scrollBackTo, type ZoomAnchor } from "./zoomAnchor.ts";

interface PdfZoom {
  /** 0 until the width is known. */
  zoom: number;
  fitting: boolean;
  /** Null fits the width. The spot under the point, or in the middle, stays where it is. */
  zoomPdfAround(target: number | null, point?: Point): void;
}

export function usePdfZoom(scroller: HTMLElement | null, widestPoints: number): PdfZoom {
  const [width, setWidth] = useState(0);
  const [chosen, setChosen] = useState<number | null>(null);
  const [anchor, setAnchor] = useState<ZoomAnchor>();
  const zoom = chosen ?? fitZoom(width, widestPoints);

  useLayoutEffect(() => {
    if (!scroller) return undefined;
    let measured = 0;
    function measure(): void {
      if (!scroller) return;
      const { paddingLeft, paddingRight } = getComputedStyle(scroller);
      const now = scroller.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
      if (now <= 0 || now === measured) return;
      measured = now;
      // Pages that follow the width keep the line at the top in its place.
      const top = { x: centreOf(scroller).x, y: scroller.getBoundingClientRect().top };
      if (scroller.scrollTop > 0) setAnchor(anchorAt(scroller, top));
      setWidth(now);
    }
    measure();
    const watch = new ResizeObserver(measure);
    watch.observe(scroller);
    return () => watch.disconnect();
  }, [scroller]);

  useLayoutEffect(() => {
    if (scroller && anchor) scrollBackTo(scroller, anchor);
  }, [scroller, anchor]);

  function zoomPdfAround(target: number | null, point?: Point): void {
    if (!scroller || zoom === 0) return;
    setAnchor(anchorAt(scroller, point ?? centreOf(scroller)));
    setChosen(target === null ? null : clampPdfZoom(target));
  }

  return { zoom, fitting: chosen === null, zoomPdfAround };
}
