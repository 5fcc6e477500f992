interface Point {
  x: number;
  y: number;
}

/** Follows one touch: a swipe from the left edge counts when it ends far enough to the right. */
export function createEdgeSwipe(onSwipe: () => void, threshold: number, edgeWidth: number) {
  let start: Point | undefined;
  let reached = 0;
  let moved = false;
  return {
    start(point: Point): void {
      start = point.x <= edgeWidth ? point : undefined;
      reached = point.x;
      moved = false;
    },
    move(point: Point): void {
      if (!start) return;
      const right = point.x - start.x;
      // A scroll up or down wins, unless the finger has gone right already.
      if (!moved && Math.abs(point.y - start.y) > Math.abs(right)) start = undefined;
      else if (right > 0) {
        reached = point.x;
        moved = true;
      }
    },
    end(): void {
      const far = start && reached - start.x >= threshold;
      start = undefined;
      if (far) onSwipe();
    },
  };
}
