/*
 * Feeds one touch at a time to `createEdgeSwipe`, point by point, and counts the swipes it
 * reports.
 */
import { expect, test, vi } from "vitest";
import { createEdgeSwipe } from "./edgeSwipe.ts";

test.each([
  [
    "from the edge, far enough",
    [
      [30, 0],
      [60, 5],
      [110, 9],
    ],
    1,
  ],
  [
    "from beside the edge",
    [
      [31, 0],
      [200, 0],
    ],
    0,
  ],
  [
    "there and back again",
    [
      [10, 0],
      [100, 0],
      [60, 0],
    ],
    0,
  ],
  [
    "first down, then right",
    [
      [10, 0],
      [12, 9],
      [200, 9],
    ],
    0,
  ],
  [
    "right, then down",
    [
      [10, 0],
      [20, 0],
      [100, 300],
    ],
    1,
  ],
])("a swipe %s", (_, points, swipes) => {
  const onSwipe = vi.fn();
  // Both limits are inclusive: a touch from 30 to 110 covers exactly 80 and counts. The way back
  // from 100 to 60 leaves 50, which doesn't.
  const swipe = createEdgeSwipe(onSwipe, 80, 30);
  const [first, ...rest] = points.map(([x = 0, y = 0]) => ({ x, y }));
  if (first) swipe.start(first);
  for (const point of rest) swipe.move(point);
  swipe.end();
  expect(onSwipe).toHaveBeenCalledTimes(swipes);
});
