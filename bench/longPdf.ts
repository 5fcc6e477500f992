/*
 * Scrolls through a long PDF in the wide viewer and reports two signs of memory use: the most
 * canvases found at once, and how far the heap has grown. One debugging session reads the heap
 * before and after the scrolling.
 */
import { makePdf } from "../e2e/files/madePdf.ts";
import { sendingAndViewing } from "../e2e/files/steps.ts";
import { chatForFiles, PAGES } from "./fileViewer.ts";
import type { Figure } from "./report.ts";
import { type Bench, setStage } from "./stage.ts";

/** Leaves the wide viewer room for pages of 900 px. */
const SCREEN = { width: 1920, height: 800 };

export async function longPdf(bench: Bench): Promise<Figure[]> {
  const { ann, bo, roomId } = await chatForFiles(bench, await setStage(bench), SCREEN);
  const { page } = ann;
  await sendingAndViewing(page, bo, roomId)("long.pdf", makePdf({ pages: PAGES }));
  await page.getByTestId("button-file-viewer-wide").click();
  // The first page has to be drawn at its wide size before the heap is read, or that drawing would
  // count as growth.
  await page.locator('[data-page="1"] canvas[width="1800"]').waitFor();
  const tools = await page.context().newCDPSession(page);
  // Collects garbage first, so that objects no longer in use don't count. The result is in
  // millions of bytes.
  async function heap(): Promise<number> {
    await tools.send("HeapProfiler.collectGarbage");
    return (await tools.send("Runtime.getHeapUsage")).usedSize / 1e6;
  }

  const atFirst = await heap();
  await page.locator(`[data-page="${PAGES}"]`).waitFor();
  // Every page is drawn, three at each stop: the one in view and its two neighbours.
  const canvases = await page.locator("[data-page]").evaluateAll(async (sheets) => {
    let most = 0;
    for (let first = 0; first < sheets.length; first += 3) {
      const three = sheets.slice(first, first + 3);
      // Seven pages make stops at 0, 3 and 6. The last stop has a single page and no middle one,
      // so that page itself is scrolled to.
      (three[1] ?? three[0])?.scrollIntoView({ block: "center" });
      while (!three.every((sheet) => sheet.hasAttribute("data-drawn"))) await new Promise(requestAnimationFrame);
      most = Math.max(most, document.querySelectorAll("[data-page] canvas").length);
    }
    return most;
  });
  return [
    { title: "PDF while scrolling through: most canvases at once", app: [canvases], unit: "canvases", bound: 8 },
    {
      title: "PDF after scrolling through: growth of the heap",
      app: [(await heap()) - atFirst],
      unit: "MB",
      bound: 20,
    },
  ];
}
