const SPOTLIGHT_PADDING_PX = 4;
const SPOTLIGHT_EDGE_PX = 6;
const SPOTLIGHT_GAP_PX = 12;
const SPOTLIGHT_BUBBLE_MAX_PX = 340;

const BUBBLE_MARGIN_PX = 16;
const ARROW_SIZE_PX = 14;

export interface Rectangle {
  top: number;
  left: number;
  width: number;
  height: number;
}

interface Size {
  width: number;
  height: number;
}

interface SpotlightPlace {
  /** The lit part of the screen; all of it is dark when there is no target. */
  frame?: Rectangle;
  /** Measured from the edge of the screen that it grows away from. */
  bubble: { left: number; width: number } & ({ top: number } | { bottom: number });
  /** From the bubble's left edge; without a target there is nothing to point at. */
  arrowLeft?: number;
}

/** Where the lit frame and its bubble stand, in pixels of the screen. */
export function placeSpotlight(target: Rectangle | undefined, screen: Size, preferAbove = false): SpotlightPlace {
  const width = Math.min(SPOTLIGHT_BUBBLE_MAX_PX, screen.width - 2 * BUBBLE_MARGIN_PX);
  const centre = target ? target.left + target.width / 2 : screen.width / 2;
  const left = clamp(centre - width / 2, BUBBLE_MARGIN_PX, screen.width - width - BUBBLE_MARGIN_PX);
  if (!target) return { bubble: { left, width, bottom: 96 } };

  const distance = SPOTLIGHT_PADDING_PX + SPOTLIGHT_GAP_PX;
  const isLow = target.top + target.height / 2 > 0.55 * screen.height;
  const above = isLow || (preferAbove && target.top > 120);
  return {
    frame: frameAround(target, screen),
    bubble: {
      left,
      width,
      ...(above ? { bottom: screen.height - target.top + distance } : { top: target.top + target.height + distance }),
    },
    arrowLeft: clamp(centre - left - ARROW_SIZE_PX / 2, 18, width - 32),
  };
}

function frameAround(target: Rectangle, screen: Size): Rectangle {
  const top = Math.max(target.top - SPOTLIGHT_PADDING_PX, SPOTLIGHT_EDGE_PX);
  const left = Math.max(target.left - SPOTLIGHT_PADDING_PX, SPOTLIGHT_EDGE_PX);
  const right = Math.min(target.left + target.width + SPOTLIGHT_PADDING_PX, screen.width - SPOTLIGHT_EDGE_PX);
  const bottom = Math.min(target.top + target.height + SPOTLIGHT_PADDING_PX, screen.height - SPOTLIGHT_EDGE_PX);
  return { top, left, width: right - left, height: bottom - top };
}

const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));
