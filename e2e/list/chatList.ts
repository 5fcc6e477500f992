/*
 * Finds chat rows in the list, works their menus, and reads the list's two memories. One is the
 * copy that the app keeps in local storage, the other the account's records at the server.
 * Journeys poll both to know when the app has caught up.
 */
import type { Locator, Page } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";

export const rowOf = (page: Page, roomId: string): Locator => page.getByTestId(`room-${roomId}`);

export const badgeOf = (page: Page, roomId: string): Locator =>
  rowOf(page, roomId).getByRole("img", { name: "Unread" });

/** Picks an entry of a chat's menu, and waits until it is done. */
export async function chooseAction(page: Page, roomId: string, name: string): Promise<void> {
  const menu = page.getByRole("dialog", { name: "Chat actions" });
  await rowOf(page, roomId).click({ button: "right" });
  // Without exact, "Mute" would also match "Unmute".
  await menu.getByRole("button", { name, exact: true }).click();
  await menu.waitFor({ state: "hidden" });
}

export const keptListKey = ({ userId }: Account): string => `wyndlark.kept.chats.${userId}`;

export function keptList(person: Account & { page: Page }): Promise<string> {
  // Nothing kept yet reads as empty text, so a poll can start early.
  return person.page.evaluate((key) => localStorage.getItem(key) ?? "", keptListKey(person));
}

/** Reads a record of the account, or with a body writes it. */
export function accountData(origin: string, { userId, accessToken: token }: Account, type: string, body?: object) {
  const path = `/user/${encodeURIComponent(userId)}/account_data/${type}`;
  // A read that fails gives an empty object, so a poll can go on; a failed write reaches the
  // caller.
  return body
    ? callApi(origin, path, { method: "PUT", token, body })
    : callApi(origin, path, { method: "GET", token }).catch(() => ({}));
}
