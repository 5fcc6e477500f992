import type { Browser, Page } from "@playwright/test";

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds that the thread really worked. */
  tdur?: number;
  args?: { name?: string };
}

/** How long one task blocked the page at most during some steps, in milliseconds of work: a busy machine adds nothing. */
export async function longestTask(browser: Browser, page: Page, steps: () => Promise<void>): Promise<number> {
  await browser.startTracing(page, { categories: ["disabled-by-default-devtools.timeline"] });
  let trace: Buffer;
  try {
    await steps();
  } finally {
    trace = await browser.stopTracing();
  }
  const events: TraceEvent[] = JSON.parse(trace.toString()).traceEvents;
  const mainThreads = new Set(events.filter(({ args }) => args?.name === "CrRendererMain").map(threadOf));
  const times = events.flatMap((event) =>
    event.name === "RunTask" && mainThreads.has(threadOf(event)) ? (event.tdur ?? []) : [],
  );
  if (times.length === 0) throw new Error("The trace holds no task of the page");
  return times.reduce((longest, time) => Math.max(longest, time)) / 1000;
}

const threadOf = ({ pid, tid }: TraceEvent) => `${pid}:${tid}`;
