/*
 * Checks the zoom steps, the fitted width and the canvas density against worked numbers.
 */
import { expect, test } from "vitest";
import { CSS_PX_PER_PDF_POINT, fitZoom, pixelRatioFor, stepsAround } from "./pdfZoom.ts";

// 0.668 rounds to 0.67, so that step itself is skipped both ways.
test.each([
  [0.83, 0.75, 0.9],
  [0.668, 0.5, 0.75],
  [0.25, undefined, 0.5],
  [4, 3, undefined],
])("from %d the buttons lead to %s and %s", (zoom, smaller, larger) => {
  expect(stepsAround(zoom)).toEqual({ smaller, larger });
});

test.each([
  [600, 600],
  [1400, 900],
])("in %i px the widest page fits at %i px", (room, width) => {
  expect(fitZoom(room, 595) * 595 * CSS_PX_PER_PDF_POINT).toBeCloseTo(width);
});

// 2000 px wide means about 5.66 million CSS pixels, and the root of 16 / 5.66 is 1.68.
test.each([
  [900, 3, 2],
  [2000, 3, 1.68],
  [900, 0, 1],
])("an A4 page of %i px on a screen of ratio %i is drawn at %d", (width, device, ratio) => {
  expect(pixelRatioFor(width, width * Math.SQRT2, device)).toBeCloseTo(ratio);
});
