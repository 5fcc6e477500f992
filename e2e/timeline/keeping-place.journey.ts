/*
 * Checks that the list of messages stays where its reader wants it. One journey leaves the end of
 * a chat without wheel or key, by a jump of the browser and by a selection, and the list must not
 * pull back. The other scrolls up, lets 300 messages arrive after a pause in syncing, and then
 * goes down through them all.
 */
import { expect } from "../harness/journey.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { fill, firstRowInView, rowOf, scroller, test, watchForJumps, wheel } from "./timeline.ts";

/** Whoever hasn't touched the list for so long isn't scrolling it any more. */
const UNTOUCHED_MS = 2000;

test("from the end of a chat, the browser's search and a selection lead upwards", async ({ harbour }) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 60);
  const page = await harbour.enter();
  const last = rowOf(page, ids.at(-1));
  await expect(last).toBeInViewport({ ratio: 0.9 });
  await page.waitForTimeout(UNTOUCHED_MS);

  // As for a hit of the search: no key or pointer reaches the page.
  await rowOf(page, ids[40]).evaluate((row) => row.scrollIntoView({ block: "center" }));
  // Gives the list time to pull back to its end; a check made at once would pass too early.
  await page.waitForTimeout(500);
  await expect(rowOf(page, ids[40])).toBeInViewport();

  await wheel(page, 20_000);
  await expect(last).toBeInViewport({ ratio: 0.9 });
  await last.getByTestId("message-body").hover();
  await page.mouse.down();
  const { x = 0, y = 0 } = (await scroller(page).boundingBox()) ?? {};
  await page.mouse.move(x + 60, y + 100, { steps: 10 });
  await page.waitForTimeout(UNTOUCHED_MS);
  // Holding the button 30 px above the list makes the browser scroll upwards as it selects.
  await page.mouse.move(x + 60, y - 30);
  await expect(last).not.toBeInViewport();
  await page.mouse.move(x + 60, y + 100);
  await page.mouse.up();
  await expect(last).not.toBeInViewport();
});

test("whoever reads further up goes on reading after a long sleep, and finds all that came", async ({ harbour }) => {
  const { bo, roomId } = harbour;
  const ids = await fill(bo, roomId, 60);
  const page = await harbour.enter();
  await expect(rowOf(page, ids.at(-1))).toBeInViewport();
  await wheel(page, -400);
  const furthest = await watchForJumps(await firstRowInView(page));
  const wake = await holdSyncs(page, () => bo.say(roomId, "Good night"));
  const news = await fill(bo, roomId, 300);
  wake();
  await expect(rowOf(page, news.at(-1))).toBeAttached();
  // What the reader had in view may move by 1 at most as the news comes in.
  expect(await furthest()).toBeLessThanOrEqual(1);
  // What comes next is there before the reader is.
  await expect(rowOf(page, news[15])).toBeAttached();

  // Down through the gap, none is missing.
  await expect(async () => {
    // Each try scrolls 1000 px and looks briefly for the newest message, so gaps have time to fill
    // between the tries.
    await wheel(page, 1000);
    await expect(rowOf(page, news.at(-1))).toBeInViewport({ timeout: 100 });
  }).toPass();
  await expect(page.getByTestId("loading-messages-between")).toHaveCount(0);
  // Covers the later 30 old messages and all 300 new ones, so both edges of the gap are included.
  for (const id of [...ids.slice(30), ...news]) await expect(rowOf(page, id)).toBeAttached();
});
