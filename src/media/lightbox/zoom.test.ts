/*
 * Drives the zoom gestures without a DOM, on a pretend picture of 200 by 100 that records the last
 * zoom and report.
 */
import { expect, test } from "vitest";
import { IMAGE_ZOOM_REST, zoomGestures } from "./zoom.ts";

function picture() {
  const seen = { zoom: IMAGE_ZOOM_REST, zooming: false };
  const gestures = zoomGestures({
    size: () => ({ width: 200, height: 100 }),
    draw: (zoom) => (seen.zoom = zoom),
    report: (zooming) => (seen.zooming = zooming),
  });
  function stroke(at: number, x = 0, y = 0): void {
    gestures.down(1, { x: 0, y: 0 });
    gestures.move(1, { x, y });
    gestures.end(1, at);
  }
  return { seen, gestures, stroke };
}

test("a double tap zooms in and out, and only the zoomed picture moves, up to its edges", () => {
  const { seen, stroke } = picture();
  stroke(0, 50, 50);
  stroke(100);
  expect(seen).toEqual({ zoom: IMAGE_ZOOM_REST, zooming: false });
  stroke(200);
  // The tap at 200 already paired with the one at 100 and zoomed in, so this one only starts a new
  // pair.
  stroke(300);
  // At scale 2.5 the picture may move 200 × 1.5 / 2 = 150 sideways and 100 × 1.5 / 2 = 75 up or
  // down.
  stroke(400, 900, -900);
  expect(seen).toEqual({ zoom: { scale: 2.5, x: 150, y: -75 }, zooming: true });
  stroke(1000);
  stroke(1100);
  expect(seen).toEqual({ zoom: IMAGE_ZOOM_REST, zooming: false });
});

test.each([
  [200, 2],
  [900, 4],
  [20, 1],
])("fingers that go from 100 to %d pixels apart zoom to %d", (apart, scale) => {
  const { seen, gestures } = picture();
  gestures.down(1, { x: 0, y: 0 });
  gestures.down(2, { x: 100, y: 0 });
  // 900 / 100 would be 9 and 20 / 100 would be 0.2, which the limits turn into 4 and 1.
  gestures.move(2, { x: apart, y: 0 });
  expect(seen).toMatchObject({ zoom: { scale }, zooming: true });
});
