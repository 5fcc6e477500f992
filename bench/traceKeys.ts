import { setTimeout as sleep } from "node:timers/promises";
import type { Page } from "@playwright/test";
import { traceMainThread } from "../e2e/harness/longestTask.ts";

/** In milliseconds. */
export interface KeyPress {
  /** From the start of its first task to the end of the frame that shows it. */
  shownAfter: number;
  /** Of the main thread: every task up to the end of that frame, whoever asked for it, and the key's later events. */
  work: number;
}

const LATER_EVENTS = new Set(["keyup", "selectionchange"]);

/** Types a text, and reads from a trace what each of its keys took. */
export async function traceKeys(page: Page, text: string, pauseMs: number): Promise<KeyPress[]> {
  const browser = page.context().browser();
  if (!browser) throw new Error("The page's browser can't be traced");
  async function type(): Promise<void> {
    for (const key of text) {
      await page.keyboard.type(key);
      await sleep(pauseMs);
    }
  }
  const traced = await traceMainThread(browser, page, type, ["devtools.timeline"]);
  // The browser has pages of its own, each with a main thread.
  const typedIn = traced.find(({ args }) => args?.data?.type === "keydown")?.pid;
  const events = traced.filter(({ pid }) => pid === typedIn);
  const steps = events.filter(({ name }) => name === "EventDispatch" || name === "Paint");
  const tasks = events
    .filter(({ name }) => name === "RunTask")
    .toSorted((one, other) => one.ts - other.ts)
    .map(({ ts, dur = 0, tdur = 0 }) => ({
      start: ts / 1000,
      end: (ts + dur) / 1000,
      work: tdur / 1000,
      did: steps.filter((step) => step.ts >= ts && step.ts < ts + dur).map((one) => one.args?.data?.type ?? one.name),
    }));

  const presses = tasks.flatMap(({ did, start }, index) => (did.includes("keydown") ? [{ start, index }] : []));
  if (presses.length !== text.length) throw new Error(`The trace holds ${presses.length} of ${text.length} keys`);
  return presses.map(({ start, index }, count) => {
    const typed = tasks.findIndex(({ did }, at) => at >= index && did.includes("input"));
    const painted = tasks.findIndex(({ did }, at) => at >= typed && did.includes("Paint"));
    const frame = tasks[painted];
    if (typed < 0 || !frame) throw new Error(`Key ${count + 1} never showed`);
    const later = tasks
      .slice(painted + 1, presses[count + 1]?.index)
      .filter(({ did }) => did.some((name) => LATER_EVENTS.has(name)));
    const counted = [...tasks.slice(index, painted + 1), ...later];
    return { shownAfter: frame.end - start, work: counted.reduce((sum, { work }) => sum + work, 0) };
  });
}
