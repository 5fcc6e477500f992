/*
 * Holds what journeys about threads share: locators for the open thread and the list of threads,
 * and steps that open a thread or fill a room.
 */
import type { Locator, Page } from "@playwright/test";
import type { Peer } from "../harness/peer.ts";

export const thread = (page: Page): Locator => page.getByTestId("thread-scroll");
export const threadList = (page: Page): Locator => page.getByTestId("threads-list");
export const listed = (page: Page, root: string): Locator => threadList(page).getByRole("button", { name: root });

/**
 * The button is a toggle, so the list must be closed when this is called.
 */
export async function openFromList(page: Page, root: string): Promise<void> {
  await page.getByTestId("button-toggle-threads").click();
  await listed(page, root).click();
}

/** Replies "Reply 1" to "Reply n", or from another first number. */
export async function replyMany(writer: Peer, roomId: string, rootId: string, last: number, first = 1): Promise<void> {
  // The full stop keeps numbers apart: "Reply 2." isn't part of "Reply 20.".
  for (let number = first; number <= last; number += 1) await writer.sayInThread(roomId, rootId, `Reply ${number}.`);
}

/** So much that nothing before it is loaded with the chat. */
export async function bury(writer: Peer, roomId: string, count = 120): Promise<void> {
  // Counts from 0, so 70 messages end with "Chatter 69".
  for (let number = 0; number < count; number += 1) {
    await writer.sendInClear(roomId, { msgtype: "m.text", body: `Chatter ${number}` });
  }
}
