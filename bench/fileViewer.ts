/*
 * Measures the file viewer: a long PDF against a bare page that draws the same file, and a large
 * log by itself. Each run of the app sends a new file and reloads the page, then times from the
 * click. The path of the last sent file and the width of the app's canvas are shared between the
 * runs, and the bare page gets both. That works because byTurns runs the app first in each pair.
 * The chat it needs is set up by a function that other benches can use too.
 */
import { join } from "node:path";
import type { Locator } from "@playwright/test";
import { build } from "vite";
import { makePdf } from "../e2e/files/madePdf.ts";
import { viewButton } from "../e2e/files/steps.ts";
import { makeAccount } from "../e2e/harness/accounts.ts";
import { Peer } from "../e2e/harness/peer.ts";
import { openFirstDevice } from "../e2e/harness/person.ts";
import { makeRoomOf } from "../e2e/harness/room.ts";
import { post } from "../e2e/media/madeFiles.ts";
import { byTurns } from "./byTurns.ts";
import { frameWork } from "./frameWork.ts";
import type { Figure } from "./report.ts";
import { type Bench, LOOK, setStage, type Stage } from "./stage.ts";
import { timeFromClick } from "./timeFromClick.ts";

/**
 * The figure's title below spells this number out, so the two have to change together.
 */
export const PAGES = 300;
const LOG_LINE = "2031-04-05T06:07:08Z INFO the ship has left the quay, and the crane is free for the next\n";
const LOG_RUNS = 3;
const SETTLE_MS = 600;

export async function fileViewer(bench: Bench): Promise<Figure[]> {
  const stage = await setStage(bench);
  const outDir = join(bench.folder, "bare/pdf");
  // The base must be the path under which the bare page is opened below, or its scripts won't be
  // found.
  await build({ root: join(import.meta.dirname, "barePdf"), base: "/pdf/", build: { outDir }, logLevel: "error" });
  const { ann, bo, roomId } = await chatForFiles(bench, stage, LOOK.viewport);
  const { page } = ann;

  // Each run gets a file of its own, which the device has not kept yet, and a page that has loaded no viewer.
  let sent = 0;
  let path = "";
  async function sendAnew(ending: string, buffer: Buffer): Promise<Locator> {
    const name = `${++sent}.${ending}`;
    const { content } = await post(bo, roomId, "m.file", { name, mimeType: "application/octet-stream", buffer });
    // Turns the file's mxc address into the path that both the bare page and the search through
    // the resource timings use.
    path = `/_matrix/client/v1/media/download/${content.url?.replace("mxc://", "")}`;
    await page.reload();
    await viewButton(page, name).waitFor();
    await page.waitForTimeout(SETTLE_MS);
    return viewButton(page, name);
  }

  const pdf = makePdf({ pages: PAGES });
  let width = "";
  const opening = await byTurns(
    async () => {
      const time = await timeToPage(await sendAnew("pdf", pdf), '[data-page="1"]');
      // The canvas width in real pixels, which the bare page is given along with the file, so that
      // both have the same size to go by.
      width = (await page.locator("[data-page] canvas").first().getAttribute("width")) ?? "";
      await page.waitForTimeout(SETTLE_MS);
      return time;
    },
    async () => {
      // The bare page reads the file that the app's run has just sent. It has no session, so it
      // gets the token in its address.
      const alone = await page.context().newPage();
      await alone.goto(
        `${stage.bare.origin}/pdf/index.html?${new URLSearchParams({ path, width, token: ann.accessToken })}`,
      );
      await alone.waitForTimeout(SETTLE_MS);
      const time = await timeToPage(alone.getByRole("button"), "canvas");
      await alone.close();
      return time;
    },
  );

  // The line is repeated until the 5,242,880 bytes are full, so the last one may be cut short.
  const log = Buffer.alloc(5 * 1024 * 1024, LOG_LINE);
  const waits: number[] = [];
  const blocks: number[] = [];
  for (let run = 0; run < LOG_RUNS; run++) {
    const button = await sendAnew("log", log);
    // Both log figures come from the same click. `path` already belongs to this run's file,
    // because sendAnew has been awaited.
    const frames = await frameWork(page, async () => void waits.push(await timeFromBytes(button, path)));
    blocks.push(Math.max(...frames));
  }

  return [
    { title: "PDF of 300 pages: from the click to the first page", ...opening, bound: 1.4 },
    { title: "Log of 5 MB: from its bytes to the first screen", app: waits, unit: "ms", bound: 500 },
    { title: "Log of 5 MB: the longest block of the page", app: blocks, unit: "ms", bound: 200 },
  ];
}

/** A plain chat of two that is open on a sharp screen. */
export async function chatForFiles(bench: Bench, { homeserver, newBrowser }: Stage, viewport: typeof LOOK.viewport) {
  const ann = await openFirstDevice(newBrowser, await makeAccount(homeserver.url), { viewport, deviceScaleFactor: 2 });
  const bo = bench.started.adopt(await Peer.start(homeserver.url, "bo"), (peer) => peer.stop());
  // Without encryption the server hands out the file itself, so a path and a token are enough for
  // the bare page to get it.
  const roomId = await makeRoomOf(homeserver.url, [ann, bo], { encrypted: false });
  await ann.page.getByTestId(`room-${roomId}`).click();
  return { ann, bo, roomId };
}

/**
 * The mark on the sheet keeps an empty sheet that is still to be drawn from ending the time.
 */
async function timeToPage(button: Locator, sheet: string): Promise<number> {
  const { clicked, painted } = await timeFromClick(button, `${sheet}[data-drawn]`);
  return painted - clicked;
}

async function timeFromBytes(button: Locator, path: string): Promise<number> {
  const page = button.page();
  // Forgets earlier fetches, so that the first entry found below is from this run.
  await page.evaluate(() => performance.clearResourceTimings());
  const { painted } = await timeFromClick(button, '[data-testid="file-viewer-text"]');
  await page.waitForTimeout(SETTLE_MS);
  const arrived = await page.evaluate((wanted) => {
    const entry = performance.getEntriesByName(location.origin + wanted)[0];
    // An entry is there only if the page really asked the server. Without one there is no moment
    // to count from.
    if (!entry) throw new Error("The log was not fetched");
    return entry.startTime + entry.duration;
  }, path);
  // A fetch that started at 100 and took 180 ended at 280. Painted at 460, the log took 180 ms
  // from its bytes to the screen.
  return painted - arrived;
}
