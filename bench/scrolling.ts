import type { Page } from "@playwright/test";
import { gate, watchForJumps, wheel } from "../e2e/timeline/timeline.ts";
import { frameFigures, frameWork } from "./frameWork.ts";
import { longChat } from "./longChat.ts";
import { LIST, loadRows, openLongChat, ROW } from "./openLongChat.ts";
import { type Figure, mostlyDrawn } from "./report.ts";
import { type Bench, setStage, type Stage } from "./stage.ts";

const ROW_COUNT = 2000;
const WATCHED_LOADS = 4;
/** Over the bubbles of other people, where a reader's pointer rests. */
const POINTER = { x: 480, y: 400 };
/** A hard fling. */
const PIXELS_A_FRAME = 200;

/** Somebody reads back through a long chat of texts, code, tables and pictures, and down again. */
export async function scrolling(bench: Bench): Promise<Figure[]> {
  const stage = await setStage(bench, longChat);
  const { page } = await openLongChat(stage);
  const moves: number[] = [];
  while (moves.length < WATCHED_LOADS) moves.push(await moveAtNextLoad(page, stage));
  await loadRows(page, ROW_COUNT);
  // The rows came far faster than anybody scrolls: their code is still being coloured.
  await page.locator(".code-block-wrapper:not(:has(.token))").first().waitFor({ state: "detached" });
  await page.mouse.move(POINTER.x, POINTER.y);
  // Every frame has work here: an empty one only says that the machine was busy elsewhere.
  const frames = (await frameWork(page, () => scrollToEnd(page))).filter((work) => work > 0);
  return mostlyDrawn([
    ...frameFigures(`Scrolling through ${ROW_COUNT} messages`, [frames], { median: 8, worst: 32 }),
    { title: "Older rows load: the row under the pointer moves by", app: [Math.max(...moves)], unit: "px", bound: 1 },
  ]);
}

/** The furthest that the message under the pointer is from its place in any frame, while older rows and their pictures come. */
async function moveAtNextLoad(page: Page, { app }: Stage): Promise<number> {
  const held = gate();
  const undo = app.intercept(({ path }) => (path.includes("/messages?") ? held.opened : undefined));
  do await wheel(page, -20_000);
  while (!(await page.getByTestId("loading-older-messages").isVisible()));
  // Pictures that are in view take their room before the reader settles on a row.
  await page.waitForTimeout(1000);
  await page.mouse.move(POINTER.x, POINTER.y);
  const id = await page.locator(`${ROW}:hover`).getAttribute("data-event-id");
  const furthest = await watchForJumps(page.locator(`[data-event-id="${id}"] .bubble`));
  const rowCount = await page.locator(ROW).count();
  undo();
  held.open();
  await page.locator(ROW).nth(rowCount).waitFor();
  await page.waitForTimeout(1000);
  return await furthest();
}

/** A step in every frame, so that a busy machine skips no message. */
function scrollToEnd(page: Page): Promise<void> {
  return page.locator(LIST).evaluate(async (list, step) => {
    while (list.scrollHeight - list.scrollTop - list.clientHeight >= 1) {
      list.dispatchEvent(new WheelEvent("wheel", { deltaY: step }));
      list.scrollTop += step;
      await new Promise(requestAnimationFrame);
    }
  }, PIXELS_A_FRAME);
}
