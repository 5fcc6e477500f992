import { setTimeout as sleep } from "node:timers/promises";
import type { Locator } from "@playwright/test";

/** Clicks on and on in one place, as whoever presses everything twice, until something has come of it and once more. */
export async function clickPast(button: Locator, isDone: () => Promise<boolean>): Promise<void> {
  const { mouse } = button.page();
  await button.click({ trial: true });
  const box = await button.boundingBox();
  if (!box) throw new Error("The button has gone before it was pressed");
  await mouse.move(box.x + box.width / 2, box.y + box.height / 2);

  // Where the button goes, this test can hear of it too late to click only once more.
  const watched = await button.evaluateHandle((element) => {
    const over = new AbortController();
    let later = 0;
    const options = { capture: true, signal: over.signal };
    addEventListener(
      "pointerdown",
      (press) => !element.isConnected && (later += 1) > 1 && press.stopImmediatePropagation(),
      options,
    );
    return over;
  });

  let done = false;
  async function watch(): Promise<void> {
    while (!done) done = await isDone();
  }
  const steps = [watch()];
  for (let last = false; !last; await sleep(50)) {
    last = done;
    // Without waiting for the page: while that is busy, the next click would be too late for a double click.
    steps.push(mouse.down(), mouse.up());
  }
  await Promise.all(steps);
  await watched.evaluate((over) => over.abort());
}
