/*
 * Checks that framings out of range end in a square inside the photo.
 */
import { expect, test } from "vitest";
import { clampFraming, framedSquare } from "./framing.ts";

// In the third row zoom 40 becomes 4, so the side is 100 and `cx` stops at 0.9375: 750 - 50 = 700.
test.each([
  ["the whole height", { cx: 0.5, cy: 0.5, zoom: 1 }, { left: 200, top: 0, side: 400 }],
  ["dragged past a corner", { cx: -3, cy: 9, zoom: 2 }, { left: 0, top: 200, side: 200 }],
  ["pinched too far", { cx: 1, cy: 0, zoom: 40 }, { left: 700, top: 0, side: 100 }],
  ["zoomed out at the edge", { cx: 0.9375, cy: 0.125, zoom: 0 }, { left: 400, top: 0, side: 400 }],
])("the circle stays inside a wide photo: %s", (_, framing, square) => {
  const size = { width: 800, height: 400 };
  expect(framedSquare(clampFraming(framing, size), size)).toEqual(square);
});
