import { expect, test } from "vitest";
import { placeBesideAnchor } from "./placeBesideAnchor.ts";

const viewport = { width: 1000, height: 800 };
const menu = { width: 280, height: 300 };

/** An anchor 40 pixels high with the given room under and over it. */
const anchorWith = (below: number, above: number) => ({
  top: above + 20,
  bottom: viewport.height - 20 - below,
  right: 700,
});

test.each([
  ["fits below", { below: 500, above: 200 }, false, { top: 288, maxHeight: 500 }],
  ["fits only above", { below: 100, above: 400 }, false, { top: 112, maxHeight: 400 }],
  ["fits nowhere: the roomier side, cut short", { below: 200, above: 100 }, false, { top: 588, maxHeight: 200 }],
  ["the same, but it must be whole", { below: 200, above: 100 }, true, { top: 488, maxHeight: 776 }],
  ["no side is worth it", { below: 150, above: 120 }, false, { top: 488, maxHeight: 776 }],
])("%s", (_, room, whole, expected) => {
  expect(placeBesideAnchor(anchorWith(room.below, room.above), menu, viewport, whole)).toEqual({
    left: 420,
    ...expected,
  });
});

test.each([
  ["left", 40, 12],
  ["right", 1000, 708],
])("stays inside at the %s edge", (_, right, left) => {
  expect(placeBesideAnchor({ top: 100, bottom: 140, right }, menu, viewport, false).left).toBe(left);
});
