import type { Locator } from "@playwright/test";
import { expect, test } from "../harness/journey.ts";
import { touch } from "../harness/touch.ts";
import { rowOf } from "./chatList.ts";

/** A finger on the row. The click after it is what a browser sends when it takes the touch for a tap. */
function finger(row: Locator) {
  const send = (type: string, x: number, y: number) =>
    row.dispatchEvent(type, { pointerType: "touch", clientX: 300 + x, clientY: 200 + y });
  return {
    down: () => send("pointerdown", 0, 0),
    move: (x: number, y: number) => send("pointermove", x, y),
    async up() {
      await send("pointerup", 0, 0);
      await row.dispatchEvent("click");
    },
  };
}

test("a swipe uncovers the buttons, a long press opens the actions, and neither opens the chat", async ({
  person,
  room,
}) => {
  const ann = await person("ann", { phone: true });
  const { page } = ann;
  const row = rowOf(page, await room([ann], { name: "Harbour" }));
  const pin = page.getByRole("button", { name: "Pin", exact: true });
  const sheet = page.getByRole("dialog", { name: "Chat actions" });
  const pretended = finger(row);

  await pretended.down();
  await pretended.move(-55, 0);
  await pretended.move(-56, 25);
  // Long enough for a press, had the finger not moved.
  await page.waitForTimeout(700);
  expect(await pin.count()).toBe(0);
  await pretended.move(-56, 24);
  await pretended.up();
  await pin.tap();
  await expect(row.getByRole("img", { name: "Pinned" })).toBeVisible();

  await pretended.down();
  await expect(sheet).toBeVisible();
  await pretended.up();
  await sheet.getByRole("button", { name: "Unpin" }).tap();
  await expect(sheet).toBeHidden();
  expect(page.url()).toMatch(/\/chats$/);

  await row.tap();
  await expect(page).toHaveURL(/\/chats\/!/);
});

test("the end of a long press chooses nothing in the sheet that has opened under the finger", async ({
  person,
  room,
}) => {
  // So low that the sheet covers the row.
  const ann = await person("ann", { phone: true, viewport: { width: 390, height: 500 } });
  const { page } = ann;
  const row = rowOf(page, await room([ann], { name: "Harbour" }));
  const sheet = page.getByRole("dialog", { name: "Chat actions" });
  const press = await touch(row);
  await expect(sheet).toBeVisible();
  // It comes in from below.
  await page.waitForTimeout(400);
  await press.release();
  await page.waitForTimeout(400);
  await sheet.getByRole("button", { name: "Pin", exact: true }).tap();
  await expect(row.getByRole("img", { name: "Pinned" })).toBeVisible();
});

test("a long list draws what is in sight, and stands where it was left", async ({ account, person, room }) => {
  const oldest = await room([account], { name: "Oldest", encrypted: false });
  await Promise.all(Array.from({ length: 34 }, (_, n) => room([account], { name: `Chat ${n}`, encrypted: false })));
  const { page } = await person(account, { phone: true });
  const list = page.getByTestId("chat-list");
  expect(await list.locator('[data-testid^="room-!"]').count()).toBeLessThan(25);

  await list.evaluate((element) => element.scrollTo({ top: element.scrollHeight }));
  await expect(rowOf(page, oldest)).toBeInViewport({ ratio: 1 });
  await rowOf(page, oldest).tap();
  await expect(list).toBeHidden();
  await page.goBack();
  await expect(rowOf(page, oldest)).toBeInViewport({ ratio: 1 });
});

test("on a tablet, the menu behind a question about deleting stands beside its row", async ({ person, room }) => {
  const ann = await person("ann", { hasTouch: true, viewport: { width: 1024, height: 768 } });
  const { page } = ann;
  const row = rowOf(page, await room([ann], { name: "Harbour" }));
  const pretended = finger(row);
  await pretended.down();
  await pretended.move(-56, 0);
  await pretended.up();
  await page.getByRole("button", { name: "Delete" }).tap();
  await page.getByRole("dialog", { name: "Delete chat" }).getByRole("button", { name: "Cancel" }).tap();

  const menu = page.getByRole("dialog", { name: "Chat actions" });
  await expect(menu.getByRole("button", { name: "Pin" })).toBeVisible();
  const gap = async () => {
    const [above, below] = [await row.boundingBox(), await menu.boundingBox()];
    return above && below ? Math.abs(below.y - above.y - above.height) : Infinity;
  };
  await expect.poll(gap).toBeLessThan(12);
});
