/*
 * Runs the progress scripts on fake timers and notes each report as seconds since the start and
 * percentage, so that whole sequences can be compared.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setWasmProgressListener, startWasmProgress, stopWasmProgress } from "./loadProgress.ts";

let reports: [second: number, progress: number][];

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "info").mockReturnValue();
  const begin = Date.now();
  reports = [];
  setWasmProgressListener(({ progress }) => reports.push([(Date.now() - begin) / 1000, progress]));
});
afterEach(() => {
  stopWasmProgress();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a first load creeps on and never seems done", () => {
  startWasmProgress(false);
  vi.advanceTimersByTime(90_000);
  expect(reports.slice(0, 9).map(([, progress]) => progress)).toEqual([20, 35, 50, 60, 70, 75, 80, 85, 87]);
  // Repeated numbers come from rounding down: 95.5 is reported as 95, and 98.2 to 98.8 all as 98.
  expect(reports.slice(9).map(([, progress]) => progress)).toEqual([
    89, 91, 92, 93, 94, 95, 95, 96, 96, 97, 97, 98, 98, 98, 98, 98, 99,
  ]);
  // Ninety seconds have gone by, but the creep falls silent once it has reported 99.
  expect(reports.at(-1)).toEqual([60, 99]);
});

test("a new script replaces the running one, and stopping ends it", () => {
  startWasmProgress(false);
  vi.advanceTimersByTime(1000);
  startWasmProgress(true);
  vi.advanceTimersByTime(300);
  stopWasmProgress();
  vi.advanceTimersByTime(60_000);
  // The second script's step at 400 ms is missing, since the stop came after 300.
  expect(reports).toEqual([
    [0, 20],
    [1, 20],
    [1.2, 60],
  ]);
});
