/*
 * Steps a fake clock through steady typing and then silence to pin down when notices go out.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { typingNotices } from "./typingNotices.ts";

test("a minute of typing is told three times, and a pause once", () => {
  vi.useFakeTimers({ now: 0 });
  onTestFinished(() => void vi.useRealTimers());
  const told: [number, boolean][] = [];
  const notices = typingNotices((typing) => told.push([Date.now() / 1000, typing]));
  for (let second = 0; second < 60; second += 1) {
    notices.typed();
    vi.advanceTimersByTime(1000);
  }
  vi.advanceTimersByTime(60_000);
  // The idle timer already ended it at 59 + 5 = 64, so this adds no second notice.
  notices.stop();
  expect(told).toEqual([
    [0, true],
    [21, true],
    [42, true],
    [64, false],
  ]);
});
