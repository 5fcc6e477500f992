/*
 * Drives the search of a chat in two journeys: in an encrypted room the hits appear without a
 * request to a search path, and in a plain room they come from the server in pages. Both open the
 * search and type through the same helper, and both read the results through one locator. Each
 * ends by clicking a hit and checking that its message comes into view, be it in a thread or far
 * back in the chat.
 */
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { row, test } from "../sending/chatOfTwo.ts";
import { bury, thread } from "./threadPane.ts";

const hits = (page: Page) => page.locator("[id^=message-search-hit-]");

async function search(page: Page, words: string): Promise<void> {
  await page.getByTestId("button-toggle-search").click();
  await page.getByRole("searchbox", { name: "Search messages" }).pressSequentially(words);
}

test("an encrypted chat is searched on the device alone, edits and threads included", async ({ chat, front }) => {
  const { page, bo, roomId } = chat;
  const rootId = await bo.say(roomId, "The **Lighthouse** is dark");
  // The edit takes the word out of this message, so a search that still knew the old text would
  // find three hits instead of two.
  await bo.edit(roomId, await bo.say(roomId, "A lighthouse"), "A buoy");
  await bo.sayInThread(roomId, rootId, "Who keeps the lighthouse?");
  await expect(page.getByTestId("thread-badge")).toBeVisible();
  await expect(row(page, "A buoy")).toBeVisible();
  // Counted once the thread and the edit have reached the page, so that whatever is requested from
  // here on belongs to the search.
  const before = front.requests.length;

  await search(page, "lighthouse");
  await expect(hits(page)).toHaveText([/Who keeps the lighthouse\?In a thread/, /The Lighthouse is dark/]);
  await expect(hits(page).locator("mark")).toHaveText(["lighthouse", "Lighthouse"]);
  await expect(page.getByText("Searching encrypted messages loaded on this device.")).toBeVisible();
  await page.getByRole("button", { name: "Previous result" }).click();
  await expect(page.getByText("2/2")).toBeVisible();
  await expectAccessible(page);
  expect(front.requests.slice(before).filter(({ path }) => path.includes("/search"))).toEqual([]);

  await page.getByRole("searchbox").press("Escape");
  await expect(page.getByTestId("input-message")).toBeFocused();
  await search(page, "lighthouse");
  await hits(page).first().click();
  await expect(row(thread(page), "Who keeps the lighthouse?")).toBeInViewport();
});

test("a plain chat is searched by the server, page by page", async ({ account, person, peer, room, fault }) => {
  const bo = await peer("bo");
  const roomId = await room([account, bo], { name: "Harbour", encrypted: false });
  await bo.say(roomId, "The very first chatter");
  await bury(bo, roomId, 70);
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();

  const mend = fault(({ path }) => (path.includes("/search") ? { status: 500 } : undefined));
  await search(page, "chatter");
  await expect(page.getByRole("alert")).toContainText("Couldn’t search messages.");
  mend();
  await page.getByRole("button", { name: "Retry" }).click();
  // "Chatter 0" to "Chatter 69" match as well as the first message, which makes 71: a page of 50,
  // then the other 21.
  await expect(hits(page)).toHaveCount(50);
  await page.getByRole("button", { name: "Show more results" }).click();
  await expect(hits(page)).toHaveCount(71);
  await hits(page).last().click();
  await expect(row(page, "The very first chatter")).toBeInViewport();
});
