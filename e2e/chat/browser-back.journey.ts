/*
 * Opens layers over a chat one after another on an emulated phone, and presses Back to check that
 * each press closes just the topmost one and that the chat itself is left last. The presses come
 * from a function that an init script puts into the page, since going back in the history alone
 * would never reach a CloseWatcher. Init scripts take effect with the next page load, so the
 * reload has to follow before anything is opened.
 */
import type { Page } from "@playwright/test";
import { expect, test } from "../harness/journey.ts";

/**
 * Runs in the page before its scripts. Only a phone's Back asks a page to close something: this does the same, and goes
 * back in the history when nobody hears it.
 */
function offerBack(): void {
  let watcher: CloseWatcher | undefined;
  function pressBack(): void {
    let heard = false;
    watcher?.addEventListener("close", () => (heard = true), { once: true });
    // The close event fires during this call, so heard is settled when the next line reads it. A
    // watcher that is already closed fires nothing, and the press then goes to the history.
    watcher?.requestClose();
    if (!heard) history.back();
  }
  // Only the newest watcher is remembered, and the assignment also yields the object that a
  // construct trap must return.
  const construct = (Watcher: typeof CloseWatcher) => (watcher = new Watcher());
  Object.assign(window, { CloseWatcher: new Proxy(CloseWatcher, { construct }), pressBack });
}

const pressBack = (page: Page) => page.evaluate("pressBack()");

test("in a phone's browser, Back closes what lies on top before it leaves the chat", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann", { phone: true }), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await bo.sayInThread(roomId, await bo.say(roomId, "Ahoy"), "Aye");
  await page.addInitScript(offerBack);
  await page.reload();
  await page.getByTestId(`room-${roomId}`).tap();
  const chat = page.getByTestId("conversation");

  await page.getByTestId("thread-badge").tap();
  await expect(chat).toBeHidden();
  await page.getByTestId("message-bubble").filter({ hasText: "Aye" }).click({ button: "right" });
  const menu = page.getByRole("dialog", { name: "Message actions" });
  await expect(menu).toBeVisible();
  await pressBack(page);
  await expect(menu).toBeHidden();
  // A keyboard's Escape has nothing to close here, and isn't Back.
  await page.keyboard.press("Escape", { delay: 100 });
  await page.waitForTimeout(300);
  await expect(chat).toBeHidden();
  await pressBack(page);
  await expect(chat).toBeVisible();

  await page.getByRole("button", { name: "Room settings" }).tap();
  const settings = page.getByRole("dialog");
  const edit = settings.getByRole("button", { name: "Edit room" });
  await edit.tap();
  await expect(edit).toBeHidden();
  await pressBack(page);
  await expect(edit).toBeVisible();
  await pressBack(page);
  await expect(settings).toBeHidden();
  // The address still names a room, so the presses so far have used up no step of the history.
  await expect(page).toHaveURL(/\/chats\/!/);
  await pressBack(page);
  await expect(page).toHaveURL(/\/chats$/);
});
