/*
 * Checks the limits of the picture and video boxes and the grouping of waveform levels into 16
 * bars.
 */
import { expect, test } from "vitest";
import { pictureBoxSize, videoTileSize, waveformBars } from "./mediaSizes.ts";

test.each([
  [4000, 3000, [280, 210], [220, 165]],
  [100, 3000, [48, 400], [120, 280]],
  [3000, 100, [280, 48], [220, 90]],
  [50, 40, [120, 96], [220, 176]],
  [0, 40, [280, 160], [220, 130]],
])("%d × %d shows as a picture of %j and a video of %j", (w, h, picture, video) => {
  // Object.values follows the order in which the properties were created, so both functions must
  // build width before height.
  expect(Object.values(pictureBoxSize({ w, h }))).toEqual(picture);
  expect(Object.values(videoTileSize({ w, h }))).toEqual(video);
});

test("a bar is as high as the loudest of its levels, however few there are", () => {
  expect(waveformBars([0, 1024, 256]).join(" ")).toBe("4 4 4 4 4 4 22 22 22 22 22 9 9 9 9 9");
  // 48 levels make groups of three. The loud one, at index 5, is the last of the second group, so
  // a bar that took only its group's first level would miss it.
  expect(waveformBars(Array.from({ length: 48 }, (_, index) => (index === 5 ? 1024 : 0))).slice(0, 3)).toEqual([
    4, 22, 4,
  ]);
});
