import type { Page } from "@playwright/test";
import { expect, expectChats, test } from "../harness/journey.ts";
import { accountData, chooseAction, rowOf } from "./chatList.ts";

/** Notes each look that the list takes on after the next load, however short: headings, names, marks, and the folders. */
async function noteLooks(page: Page): Promise<() => Promise<string[]>> {
  await page.addInitScript(() => {
    const looks: string[] = [];
    Object.assign(window, { looks });
    const row = '[data-testid^="room-!"]';
    const rows = `[data-testid="chat-list"] h3, ${row} .name, ${row} [aria-label="Unread"]`;
    new MutationObserver(() => {
      const texts = [rows, '[data-testid="folder-chip"]'].map((selector) =>
        [...document.querySelectorAll(selector)].map((element) => element.textContent || "(unread)").join(", "),
      );
      const look = texts.join(" | ");
      if (texts[0] && look !== looks.at(-1)) looks.push(look);
    }).observe(document, { subtree: true, childList: true, attributes: true });
  });
  return () => page.evaluate(() => (window as unknown as { looks: string[] }).looks);
}

test("after a quick restart the list is as it was left, and a press before the first sync counts", async ({
  account,
  person,
  room,
  front,
}) => {
  await accountData(front.origin, account, "com.wyndlark.folders", {
    folders: [{ id: "home", name: "Home", rooms: [] }],
  });
  const ann = await person(account);
  const { page } = ann;
  const [harbour, choir, ferry] = [
    await room([ann], { name: "Harbour" }),
    await room([ann], { name: "Choir" }),
    await room([ann], { name: "Ferry" }),
  ];
  // The rooms that the client keeps are from this start.
  await page.reload();
  await expectChats(page);
  await chooseAction(page, ferry, "Mark as unread");
  await chooseAction(page, choir, "Archive");
  await page.getByTestId("button-new-folder").click();
  await page.getByTestId("input-folder-name").fill("Work");
  await page.keyboard.press("Enter");
  await expect(page.getByTestId("folder-sheet")).toBeHidden();
  await page.getByTestId("folder-chip-all").click();
  await chooseAction(page, harbour, "Pin");

  const looks = await noteLooks(page);
  const { promise: released, resolve: release } = Promise.withResolvers<void>();
  await page.route("**/sync?*", (route) => released.then(() => route.continue()));
  await page.reload();
  const menu = page.getByRole("dialog", { name: "Chat actions" });
  await rowOf(page, harbour).click({ button: "right" });
  await menu.getByRole("button", { name: "Unpin" }).click();
  release();
  await expect(menu).toBeHidden();
  await expect(page.getByRole("alert")).toBeHidden();
  await chooseAction(page, ferry, "Mark as read");
  await expectChats(page);
  expect(await looks()).toEqual([
    "Pinned, Harbour, All chats, Ferry, (unread) | Home, Work",
    "Ferry, (unread), Harbour | Home, Work",
    "Ferry, Harbour | Home, Work",
  ]);
});
