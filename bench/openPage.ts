import type { BrowserContext, Page } from "@playwright/test";

const AFTERWARDS_MS = 1500;

interface Opening {
  /** The moment of the navigation, and for each selector in turn that of the first frame with a match. */
  startedAt: number;
  shownAt: number[];
}

/** Opens an address in a tab of its own and watches it until all selectors have matched. */
export async function openPage(context: BrowserContext, address: string, selectors: string[]): Promise<Opening> {
  const page = await context.newPage();
  await page.addInitScript(keepQuiet);
  await page.addInitScript(watchFrames, selectors);
  await page.goto(address);
  await page.waitForFunction((count) => window.shownAt.length === count, selectors.length);
  const opening = await page.evaluate(() => ({ startedAt: performance.timeOrigin, shownAt: window.shownAt }));
  await closePage(page);
  return opening;
}

/** A page that stands still has work to do: it saves its rooms and uploads keys. The next one isn't to suffer from it. */
export async function closePage(page: Page): Promise<void> {
  await page.waitForTimeout(AFTERWARDS_MS);
  await page.close();
}

declare global {
  interface Window {
    shownAt: number[];
  }
}

function watchFrames(selectors: string[]): void {
  const shownAt: number[] = [];
  window.shownAt = shownAt;
  const look = () => {
    for (const selector of selectors.slice(shownAt.length)) {
      if (!document.querySelector(selector)) break;
      shownAt.push(performance.timeOrigin + performance.now());
    }
    if (shownAt.length < selectors.length) requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

/** The SDK writes thousands of lines. They cost time only where somebody reads along, as the bench's browser does. */
function keepQuiet(): void {
  for (const level of ["debug", "error", "info", "log", "trace", "warn"] as const) console[level] = () => {};
}
