import type { Page } from "@playwright/test";

/** The page hears nothing new until the answer is called. `news` is the last that it hears, and ends the sync under way. */
export async function holdSyncs(page: Page, news: () => Promise<unknown>): Promise<() => void> {
  const released = Promise.withResolvers<void>();
  await page.route("**/sync?*", (route) => released.promise.then(() => route.continue()));
  const held = page.waitForRequest("**/sync?*");
  await news();
  await held;
  return released.resolve;
}
