/** How far the user scrolls in one direction before a button offers the rest of the way. */
export const SCROLL_INTENT_PX = 120;

export const INTENT_IDLE_MS = 1500;
const LEAST_WAY_PX = 80;

interface ScrollIntent {
  /** The user scrolled by so many pixels, downwards if positive. */
  moved(pixels: number, view: { below: number; height: number }): void;
  end(): void;
}

/** Tells whether the user is on the way to the latest message, and far enough from it to want a button. */
export function watchScrollIntent(onChange: (headsForLatest: boolean) => void): ScrollIntent {
  let run = 0;
  let idle: ReturnType<typeof setTimeout> | undefined;

  function end(): void {
    clearTimeout(idle);
    run = 0;
    onChange(false);
  }

  function moved(pixels: number, { below, height }: { below: number; height: number }): void {
    if (pixels < 0) return end();
    run += pixels;
    if (run >= SCROLL_INTENT_PX && below > Math.max(LEAST_WAY_PX, height / 2)) onChange(true);
    clearTimeout(idle);
    idle = setTimeout(end, INTENT_IDLE_MS);
  }

  return { moved, end };
}
