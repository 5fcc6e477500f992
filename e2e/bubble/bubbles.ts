/*
 * Gives the journeys their shared content builders and page helpers: the builders' results are
 * passed or spread into a message, and the locators find a row, bubble, menu or text box again at
 * each use.
 */
import type { Locator, Page } from "@playwright/test";

export const html = (formatted_body: string) => ({ format: "org.matrix.custom.html", formatted_body });
export const replyTo = (eventId: string) => ({ "m.relates_to": { "m.in_reply_to": { event_id: eventId } } });

export async function openChat(page: Page, roomId: string): Promise<void> {
  await page.goto(`/chats/${encodeURIComponent(roomId)}`);
}

export const rowOf = (page: Page, eventId: string): Locator => page.locator(`[data-event-id="${eventId}"]`);
export const bubbleOf = (page: Page, eventId: string): Locator => rowOf(page, eventId).locator(".bubble");
export const menuOf = (page: Page): Locator => page.getByRole("dialog", { name: "Message actions" });
export const composerOf = (page: Page): Locator => page.locator("form.composer textarea").first();
export const clipboardOf = (page: Page): Promise<string> => page.evaluate(() => navigator.clipboard.readText());

/**
 * Filling replaces whatever the text box holds, which is why the same helper also serves for
 * edits.
 */
export async function write(page: Page, text: string): Promise<void> {
  await composerOf(page).fill(text);
  await composerOf(page).press("Enter");
}
