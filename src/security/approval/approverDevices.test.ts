/*
 * Pins down which devices selectApproverDevices picks and in what order, with a fixed clock.
 */
import { expect, test } from "vitest";
import { selectApproverDevices } from "./approverDevices.ts";

const DAY = 24 * 60 * 60 * 1000;
const NOW = 100 * DAY;
const device = (device_id: string, daysAgo: number | undefined, display_name?: string) => ({
  device_id,
  display_name,
  last_seen_ts: daysAgo === undefined ? undefined : NOW - daysAgo * DAY,
});

test("the app's own devices are asked first, then those in use, at most four", () => {
  const devices = [
    device("this", 0, "Wyndlark Chrome (Mac)"),
    device("week", 7),
    device("today", 0),
    device("old-app", 31, "Wyndlark App (iOS)"),
    device("yesterday", 1),
    device("app", 30, "wyndlark web"),
    device("gone", 15),
    device("never", undefined),
  ];
  // "gone" and "never" fall to the 14-day limit. Five remain: "app" (30 days) and "old-app" (31)
  // lead by name, and "week" is cut as the fifth.
  const ids = selectApproverDevices(devices, "this", NOW).map(({ device_id }) => device_id);
  expect(ids).toEqual(["app", "old-app", "today", "yesterday"]);
  // Exactly 14 days still counts as recent.
  const old = [device("fortnight", 14), device("gone", 15), device("never", undefined)];
  expect(selectApproverDevices(old, "this", NOW)).toEqual([old[0]]);
});
