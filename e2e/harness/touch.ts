import type { Locator } from "@playwright/test";

/** A real touch, so that the browser makes its own clicks and scrolls of it. */
export async function touch(target: Locator) {
  const page = target.page();
  const session = await page.context().newCDPSession(page);
  await target.scrollIntoViewIfNeeded();
  const box = (await target.boundingBox())!;
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints: [{ x, y }] });
  return {
    moveBy: (pull: number) =>
      session.send("Input.dispatchTouchEvent", { type: "touchMove", touchPoints: [{ x: x + pull, y }] }),
    release: () => session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] }),
  };
}
