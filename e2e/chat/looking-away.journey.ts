/*
 * Follows the line above unread messages and the receipts that go with it, in a chat and in its
 * threads. Both journeys first learn the user's id from a message she wrote, then ask the peer's
 * client whether she has read a certain event. The second also takes the focus from the page, so
 * that messages arrive while nobody looks, and gives it back to see where the line stands.
 */
import type { Locator, Page } from "@playwright/test";
import { expect } from "../harness/journey.ts";
import type { Peer } from "../harness/peer.ts";
import { badgeOf } from "../list/chatList.ts";
import { row, test, write } from "../sending/chatOfTwo.ts";
import { thread } from "../threads/threadPane.ts";
import { fill, setFocus } from "../timeline/timeline.ts";

/**
 * The marker lies inside the row of the first unread message, so this finds a row that holds both
 * the marker and the text.
 */
const lineAbove = (page: Page, text: string): Locator =>
  page.locator("[data-event-id]", { has: page.getByTestId("unread-marker") }).filter({ hasText: text });

/**
 * The receipt reaches the writer by a sync of their own, hence the polling. An unknown room gives
 * undefined, which counts as not yet read.
 */
const isReadBy = (writer: Peer, roomId: string, userId: string, eventId: string) =>
  expect.poll(() => writer.client.getRoom(roomId)?.hasUserReadEvent(userId, eventId)).toBe(true);

test("replies that were read have no line the next time, and their writer learns of it", async ({
  chat: { page, bo, roomId },
}) => {
  const root = await bo.waitFor(roomId, "Ahoy");
  await write(page, "Which quay?");
  const ann = (await bo.waitFor(roomId, "Which quay?")).sender;
  const reply = await bo.sayInThread(roomId, root.id, "The north one");
  await expect(badgeOf(page, roomId)).toHaveText("1");
  // Twice as long as the chat's receipt waits, which leaves the thread out: that none comes can't be awaited.
  await page.waitForTimeout(1000);
  const badge = row(page, "Ahoy").getByTestId("thread-badge");
  await badge.click();
  await expect(lineAbove(page, "The north one")).toBeVisible();
  await isReadBy(bo, roomId, ann, reply);

  await page.getByTestId("button-thread-close").click();
  await badge.click();
  await expect(row(thread(page), "The north one")).toBeVisible();
  // Checked only after the reply is drawn, since an empty thread has no line either.
  await expect(page.getByTestId("unread-marker")).toBeHidden();
});

test("what comes while nobody looks waits, in an open thread too, and begins with a line", async ({
  chat: { page, bo, roomId },
}) => {
  const root = await bo.waitFor(roomId, "Ahoy");
  await write(page, "Which quay?");
  const ann = (await bo.waitFor(roomId, "Which quay?")).sender;
  const reply = await bo.sayInThread(roomId, root.id, "Any");
  await row(page, "Ahoy").getByTestId("thread-badge").click();
  await isReadBy(bo, roomId, ann, reply);

  await setFocus(page, false);
  await bo.sayInThread(roomId, root.id, "The north one?");
  await fill(bo, roomId, 20);
  // One reply and 20 notes make 21, so the open thread's reply counts as unread too.
  await expect(badgeOf(page, roomId)).toHaveText("21");

  await setFocus(page, true);
  await expect(lineAbove(page, "The north one?")).toBeVisible();
  await expect(badgeOf(page, roomId)).toBeHidden();
  await bo.say(roomId, "Here I am");
  await expect(row(page, "Here I am")).toBeVisible();
  const button = page.getByTestId("button-jump-to-unread");
  // Any number from 20 to 29 will do.
  await expect(button).toHaveText(/^2\d unread$/);
  await button.click();
  await expect(lineAbove(page, "Note 0")).toBeInViewport();
});
