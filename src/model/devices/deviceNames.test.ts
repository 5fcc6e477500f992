/*
 * Checks how devices are named and how their last activity is worded. The expected texts are
 * English, and the activity test runs on a faked clock, which is put back after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import { formatDeviceName } from "./deviceNames.ts";
import { formatDeviceLastActive } from "./lastActive.ts";

const CHROME_ON_MAC = "Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 Chrome/130.0 Safari/537.36";
const ANDROID_APP = "Mozilla/5.0 (Linux; Android 15; Pixel 8; wv) AppleWebKit/537.36 Chrome/130.0 Mobile Safari/537.36";
const IPHONE_APP = "Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X) AppleWebKit/605.1.15 Mobile/15E148";

// "Anything" matches no pattern, so those names come from the user agent alone; without one, the
// display name has to do.
test.each([
  ["Wyndlark App (iOS)", undefined, "Wyndlark app on iPhone"],
  ["Wyndlark Chrome (Mac)", undefined, "Chrome on Mac"],
  ["Anything", CHROME_ON_MAC, "Chrome on Mac"],
  ["Anything", ANDROID_APP, "Wyndlark app on Android"],
  ["Anything", IPHONE_APP, "Wyndlark app on iPhone"],
  ["Mara's own name", undefined, "Mara's own name"],
  ["", undefined, "Unnamed device"],
])("the device %j (%s) is called %j", (displayName, userAgent, name) => {
  expect(formatDeviceName({ displayName, userAgent })).toBe(name);
});

afterEach(() => void vi.useRealTimers());

test("the last activity is told in the unit that fits", () => {
  const now = new Date("2026-12-01T12:00:00Z");
  vi.useFakeTimers({ now });
  const minutes = (count: number) => formatDeviceLastActive(now.getTime() - count * 60_000);
  const days = (count: number) => minutes(count * 24 * 60);
  // 1.5 minutes are floored to 1, which still counts as active now.
  expect([minutes(1.5), minutes(59), minutes(23 * 60), days(29)]).toEqual([
    "Active now",
    "59 minutes ago",
    "23 hours ago",
    "29 days ago",
  ]);
  // Past 30 days a date is shown, and it carries its year only when more than 300 days old: 301
  // days back is still in 2026.
  expect(days(31)).not.toContain("2026");
  expect(days(301)).toContain("2026");
  expect(formatDeviceLastActive(0)).toBe("Last active unknown");
});
