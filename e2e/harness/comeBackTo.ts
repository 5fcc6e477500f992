import type { Page } from "@playwright/test";

/** All tabs of a journey believe that they have the focus, so none hears of getting it. */
export async function comeBackTo(tab: Page): Promise<void> {
  await tab.bringToFront();
  await tab.evaluate(() => dispatchEvent(new Event("focus")));
}
