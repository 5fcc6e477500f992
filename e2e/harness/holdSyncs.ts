import type { Page } from "@playwright/test";

/** The page hears nothing new until the answer is called. `news` is the last that it hears, and ends the sync under way. */
export async function holdSyncs(page: Page, news: () => Promise<unknown>): Promise<() => void> {
  const held = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  await page.route("**/sync?*", async (route) => {
    held.resolve();
    await released.promise;
    await route.continue();
  });
  await news();
  await held.promise;
  return released.resolve;
}
