import type { Page } from "@playwright/test";

/** From now on; the answer gives how many of the parts that match by now have been drawn again. */
export async function countRedrawn(page: Page, selector: string): Promise<() => Promise<number>> {
  // React notes on each element what it was last drawn with, and every drawing gives a new object.
  const redrawn = await page.evaluateHandle((selector) => {
    const notes = Object.keys(document.querySelector(selector) ?? {}).find((key) => key.startsWith("__reactProps"));
    const drawnWith = (element: Element): unknown => Reflect.get(element, notes ?? "");
    const parts = [...document.querySelectorAll(selector)].map((one) =>
      [one, ...one.querySelectorAll("*")].map((element) => ({ element, props: drawnWith(element) })),
    );
    return () => parts.filter((part) => part.some(({ element, props }) => drawnWith(element) !== props)).length;
  }, selector);
  return () => redrawn.evaluate((count) => count());
}
