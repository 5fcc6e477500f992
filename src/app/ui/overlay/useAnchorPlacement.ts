import { useEffect } from "react";
import { placeBesideAnchor } from "./placeBesideAnchor.ts";

/** Keeps an overlay beside its anchor while it is open. An anchor that went away leaves it where it stands. */
export function useAnchorPlacement(overlay: HTMLElement | null, anchor: Element | null, whole: boolean): void {
  useEffect(() => {
    if (!overlay || !anchor) return undefined;

    function place(): void {
      if (!overlay || !anchor?.isConnected) return;
      const box = anchor.getBoundingClientRect();
      if (box.width === 0 && box.height === 0) return;
      const size = {
        width: overlay.offsetWidth || 280,
        height: Math.max(overlay.offsetHeight || 360, overlay.scrollHeight),
      };
      const { left, top, maxHeight } = placeBesideAnchor(box, size, { width: innerWidth, height: innerHeight }, whole);
      Object.assign(overlay.style, { left: `${left}px`, top: `${top}px`, maxHeight: `${maxHeight}px` });
    }

    const sizes = new ResizeObserver(place);
    let frame = requestAnimationFrame(() => {
      place();
      sizes.observe(overlay);
      // Once more: fonts and pictures may have settled.
      frame = requestAnimationFrame(place);
    });
    addEventListener("resize", place);
    return () => {
      cancelAnimationFrame(frame);
      sizes.disconnect();
      removeEventListener("resize", place);
    };
  }, [overlay, anchor, whole]);
}
