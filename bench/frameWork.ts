import type { Page } from "@playwright/test";
import { traceTasks } from "../e2e/harness/longestTask.ts";
import type { Figure } from "./report.ts";

export const FRAME_MS = 1000 / 60;

/**
 * How long the page's main thread worked in each frame during some steps, in milliseconds: scripts, style, layout and
 * paint. A task counts whole for the frame in which it began. Frames without any are left out: waiting
 * for a slow server must not improve the figures.
 */
export async function frameWork(page: Page, steps: () => Promise<void>): Promise<number[]> {
  const browser = page.context().browser();
  if (!browser) throw new Error("The page's browser can't be traced");
  const tasks = await traceTasks(browser, page, steps);
  const start = tasks.reduce((first, { startedAt }) => Math.min(first, startedAt), Infinity);
  const frames: number[] = [];
  for (const { startedAt, work } of tasks) {
    const frame = Math.floor((startedAt - start) / FRAME_MS);
    frames[frame] = (frames[frame] ?? 0) + work;
  }
  return frames.filter((work) => work > 0);
}

/** A clock that runs only while the page's main thread works, in milliseconds. */
export async function workClock(page: Page): Promise<() => Promise<number>> {
  const session = await page.context().newCDPSession(page);
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  return async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    return 1000 * (metrics.find(({ name }) => name === "TaskDuration")?.value ?? Number.NaN);
  };
}

/** The two figures for smoothness, from the frames of one or more runs; the bounds are in milliseconds. */
export function frameFigures(title: string, runs: number[][], bounds = { median: 8, worst: 50 }): Figure[] {
  const at = (share: number) => runs.map((frames) => percentile(frames, share));
  return [
    { title: `${title}: work in the median frame`, app: at(0.5), unit: "ms", bound: bounds.median },
    { title: `${title}: at the 99th percentile`, app: at(0.99), unit: "ms", bound: bounds.worst },
  ];
}

function percentile(values: number[], share: number): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length * share)] ?? Number.NaN;
}
