import type { Browser, Page } from "@playwright/test";

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** Microseconds that the thread really worked. */
  tdur?: number;
  args?: { name?: string; data?: { type?: string } };
}

/** How long one task blocked the page at most during some steps, in milliseconds of work: a busy machine adds nothing. */
export async function longestTask(browser: Browser, page: Page, steps: () => Promise<void>): Promise<number> {
  const tasks = await traceTasks(browser, page, steps);
  return tasks.reduce((longest, { work }) => Math.max(longest, work), 0);
}

/** The tasks of the page's main thread during some steps: when each began and how long it worked, in milliseconds. */
export async function traceTasks(browser: Browser, page: Page, steps: () => Promise<void>) {
  const tasks = (await traceMainThread(browser, page, steps))
    .filter(({ name }) => name === "RunTask")
    .map(({ ts, tdur = 0 }) => ({ startedAt: ts / 1000, work: tdur / 1000 }));
  if (!tasks.some(({ work }) => work > 0)) throw new Error("The trace holds no task of the page");
  return tasks;
}

/** What the page's main thread did during some steps: its tasks, and whatever further categories tell of. */
export async function traceMainThread(browser: Browser, page: Page, steps: () => Promise<void>, more: string[] = []) {
  await browser.startTracing(page, { categories: ["disabled-by-default-devtools.timeline", ...more] });
  let trace: Buffer;
  try {
    await steps();
  } finally {
    trace = await browser.stopTracing();
  }
  const events: TraceEvent[] = JSON.parse(trace.toString()).traceEvents;
  const mainThreads = new Set(events.filter(({ args }) => args?.name === "CrRendererMain").map(threadOf));
  return events.filter((event) => mainThreads.has(threadOf(event)));
}

const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`;
