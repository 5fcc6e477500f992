/** Kept free between an overlay and the edges of the window. */
const MARGIN = 12;
/** Between an overlay and its anchor. */
const GAP = 8;
/** A side with less room than this is not worth squeezing into: the overlay then may cover its anchor. */
const LEAST_ROOM = 160;

interface Box {
  top: number;
  bottom: number;
  right: number;
}

interface Size {
  width: number;
  height: number;
}

interface Placement {
  left: number;
  top: number;
  maxHeight: number;
}

/**
 * Where a menu goes: under its anchor where it fits, else on the roomier side, right edges in line, inside the window.
 * With `whole` it takes all the height it needs, also over the anchor.
 */
export function placeBesideAnchor(anchor: Box, overlay: Size, viewport: Size, whole: boolean): Placement {
  const roomBelow = Math.max(0, viewport.height - MARGIN - anchor.bottom - GAP);
  const roomAbove = Math.max(0, anchor.top - GAP - MARGIN);
  const below = roomBelow >= overlay.height || (roomAbove < overlay.height && roomBelow >= roomAbove);

  const room = below ? roomBelow : roomAbove;
  const maxHeight = room >= (whole ? overlay.height : LEAST_ROOM) ? room : viewport.height - 2 * MARGIN;
  const height = Math.min(overlay.height, maxHeight);

  return {
    left: keepInside(anchor.right - overlay.width, overlay.width, viewport.width),
    top: keepInside(below ? anchor.bottom + GAP : anchor.top - height - GAP, height, viewport.height),
    maxHeight,
  };
}

function keepInside(start: number, size: number, viewportSize: number): number {
  return Math.max(MARGIN, Math.min(start, viewportSize - size - MARGIN));
}
