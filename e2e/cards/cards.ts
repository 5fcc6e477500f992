import type { Locator, Page } from "@playwright/test";

const HOUR_MS = 3600_000;
/** All but the letter that no ID has. */
const ID_LETTERS = "abcdefghijkmnopqrstuvwxyz";

export interface Asked {
  id: string;
  title: string;
  [field: string]: unknown;
}

/** A request for approval that waits for an hour, unless told otherwise. */
export function request(title: string, who: { userId: string }, fields: object = {}): Asked {
  const id = Array.from({ length: 5 }, () => ID_LETTERS[Math.floor(Math.random() * ID_LETTERS.length)]).join("");
  const expires = { expires_at: Date.now() + HOUR_MS };
  return { v: 1, kind: "approval", id, title, asks: [who.userId], ...expires, ...fields };
}

/** The message that carries it. */
export const cardOf = (asked: Asked, more: object = {}) => ({
  msgtype: "m.text",
  body: `${asked.title} (${asked.id})`,
  "com.wyndlark.request": asked,
  ...more,
});

/** In the chat. */
export const cardIn = (page: Page, eventId: string): Locator =>
  page.locator(`[data-event-id="${eventId}"]`).getByTestId("agent-card");
/** On the page of what waits. */
export const waitingCard = (page: Page, title: string): Locator =>
  page.getByTestId("waiting-card").filter({ hasText: title });
export const waitingRow = (page: Page): Locator => page.getByTestId("waiting-for-you-row");

export async function openWaiting(page: Page): Promise<void> {
  await waitingRow(page).click();
  await page.getByTestId("waiting-for-you-page").waitFor();
}
