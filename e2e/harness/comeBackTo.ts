import type { Page } from "@playwright/test";

/** All tabs of a journey believe that they are in sight and have the focus, so none hears of getting it. */
export async function comeBackTo(tab: Page): Promise<void> {
  await tab.bringToFront();
  await setHidden(tab, false);
  await tab.evaluate(() => dispatchEvent(new Event("focus")));
}

/** As a tab that another one of its window covers. */
export async function setHidden(tab: Page, hidden = true): Promise<void> {
  await tab.evaluate((value) => {
    if (document.hidden === value) return;
    Object.defineProperty(document, "hidden", { value, configurable: true });
    document.dispatchEvent(new Event("visibilitychange"));
  }, hidden);
}
