import type { Locator } from "@playwright/test";

/** Clicks, and gives the page's clock at the click and at the end of the first frame in which the selector matches. */
export async function timeFromClick(button: Locator, selector: string): Promise<{ clicked: number; painted: number }> {
  return button.evaluate(async (element: HTMLElement, wanted) => {
    const clicked = performance.now();
    element.click();
    do {
      await new Promise(requestAnimationFrame);
      if (performance.now() - clicked > 60_000) throw new Error(`${wanted} never came.`);
    } while (!document.querySelector(wanted));
    await new Promise((resolve) => setTimeout(resolve));
    return { clicked, painted: performance.now() };
  }, selector);
}
