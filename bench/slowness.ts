import { chromium } from "@playwright/test";
import { workClock } from "./frameWork.ts";
import type { Figure } from "./report.ts";
import { BROWSER, LOOK } from "./stage.ts";

/** What the fixed work takes on the machine that the bounds in milliseconds were set on. */
const USUAL_MS = { computing: 10, drawing: 19.5 };
const WARM_UPS = 5;
const RUNS = 15;

/** How many times as long this machine takes: for scripts, and for the browser's own layout and painting. */
type Slowness = typeof USUAL_MS;

/** A quicker machine gets no less time: part of it goes by until the next frame, which takes as long everywhere. */
export function scaleBound(figure: Figure, { computing, drawing }: Slowness): Figure {
  if (!("unit" in figure) || figure.unit !== "ms") return figure;
  return { ...figure, slowness: Math.max(1, figure.isDrawing ? drawing : computing) };
}

/** Times work that has nothing to do with the app, in a page of its own. */
export async function timeFixedWork(): Promise<Slowness> {
  await using browser = await chromium.launch(BROWSER);
  const page = await browser.newPage(LOOK);
  await page.evaluate(fillPage);
  const worked = await workClock(page);
  async function timesUsual(work: () => unknown, usual: number): Promise<number> {
    const times: number[] = [];
    for (let run = -WARM_UPS; run < RUNS; run++) {
      const before = await worked();
      await page.evaluate(work);
      if (run >= 0) times.push((await worked()) - before);
    }
    // Whatever else the machine does only adds to the others.
    return Math.min(...times) / usual;
  }
  return {
    computing: await timesUsual(compute, USUAL_MS.computing),
    drawing: await timesUsual(draw, USUAL_MS.drawing),
  };
}

function fillPage(): void {
  const words = "The harbour plan needs one more look before we hand it over on Friday. ";
  document.body.innerHTML = `<p style="border-radius: 8px; padding: 4px"><b>Ann</b> ${words.repeat(3)}</p>`.repeat(400);
}

/** Texts, records and lists, as apps have them. */
function compute(): number {
  let length = 0;
  for (let round = 0; round < 20; round++) {
    const records = Array.from({ length: 1000 }, (_, index) => ({ id: `${(index * 7919) % 1009}`, at: index + round }));
    const byId = new Map(records.map((record) => [record.id, record]));
    const sorted = [...byId.values()].toSorted((one, other) => one.id.localeCompare(other.id));
    length += JSON.stringify(JSON.parse(JSON.stringify(sorted))).replace(/\d+/g, "$&.").length;
  }
  return length;
}

/** Every line breaks anew, and all that is in view is painted. */
async function draw(): Promise<void> {
  for (const width of [600, 700, 800, 900]) {
    document.body.style.width = `${width}px`;
    await new Promise(requestAnimationFrame);
  }
  await new Promise((painted) => requestAnimationFrame(() => setTimeout(painted)));
}
