/*
 * Checks which picture addresses are let through and which give null.
 */
import { expect, test } from "vitest";
import { safePictureUrl } from "./safePictureUrl.ts";

// URL parsing reads backslashes as slashes here, so that row names a foreign host too.
test.each([
  ["/brand/mark.svg", true],
  [`${location.origin}/brand/mark.svg`, true],
  ["blob:http://localhost/0b1", true],
  ["data:image/png;base64,AA==", true],
  ["https://tracker.example/me.png", false],
  ["//tracker.example/me.png", false],
  ["\\\\tracker.example\\me.png", false],
  ["javascript:alert(1)", false],
  ["data:text/html,hello", false],
  ["", false],
])("%s may be loaded: %s", (src, allowed) => {
  expect(safePictureUrl(src)).toBe(allowed ? src : null);
});
