import { afterEach, expect, test, vi } from "vitest";
import { computeMobileLayout } from "./mobileLayout.ts";

afterEach(() => vi.unstubAllGlobals());

const DESKTOP = { userAgent: "Mozilla/5.0 (X11; Linux x86_64)", platform: "Linux x86_64", maxTouchPoints: 0 };
const IPAD = { userAgent: "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)", platform: "MacIntel", maxTouchPoints: 5 };

test.each([
  ["a narrow window", DESKTOP, 750, [1920, 1080], false, true],
  ["one pixel more", DESKTOP, 751, [1920, 1080], false, false],
  ["a phone held sideways", DESKTOP, 900, [915, 412], true, true],
  ["a large touch screen", DESKTOP, 1200, [1920, 1080], true, false],
  ["an iPad that calls itself a Mac", IPAD, 1366, [1024, 1366], true, true],
])("%s", (_, navigator, innerWidth, [width, height], coarse, expected) => {
  vi.stubGlobal("navigator", navigator);
  vi.stubGlobal("innerWidth", innerWidth);
  vi.stubGlobal("screen", { width, height });
  vi.stubGlobal("matchMedia", () => ({ matches: coarse }));
  expect(computeMobileLayout()).toBe(expected);
});
