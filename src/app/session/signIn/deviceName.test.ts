/*
 * Runs user agent strings through `browserDeviceName` and compares the whole label, so each row
 * pins the browser and the system at once.
 */
import { expect, test } from "vitest";
import { browserDeviceName } from "./deviceName.ts";

// Order decides: the Edge row also holds Chrome and Safari, and the iPhone row also holds Mac. The
// curl row matches neither table.
test.each([
  ["Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/126.0 Safari/537.36", "Wyndlark Chrome (Windows)"],
  ["Mozilla/5.0 (Windows NT 10.0; Win64; x64) Chrome/126.0 Safari/537.36 Edg/126.0", "Wyndlark Edge (Windows)"],
  ["Mozilla/5.0 (X11; Linux x86_64; rv:127.0) Gecko/20100101 Firefox/127.0", "Wyndlark Firefox (Linux)"],
  ["Mozilla/5.0 (iPhone; CPU iPhone OS 17_5 like Mac OS X) Version/17.5 Safari/604.1", "Wyndlark Safari (iOS)"],
  ["Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) Version/17.5 Safari/605.1", "Wyndlark Safari (Mac)"],
  ["Mozilla/5.0 (Linux; Android 14; Pixel 8) Chrome/126.0 Mobile Safari/537.36", "Wyndlark Chrome (Android)"],
  ["curl/8.5", "Wyndlark Web"],
])("%s", (userAgent, name) => {
  expect(browserDeviceName(userAgent)).toBe(name);
});
