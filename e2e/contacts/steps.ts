/*
 * Holds the addresses, locators and small actions that the contact journeys share.
 */
import type { Page } from "@playwright/test";
import { type Account, callApi } from "../harness/accounts.ts";

export const profileOf = ({ userId }: Account) => `/contacts/${encodeURIComponent(userId)}`;

export const rowOf = (page: Page, { userId }: Account) => page.getByTestId(`contact-${userId}`);

export const searchField = (page: Page) => page.getByRole("textbox", { name: "Search people and agents" });

/**
 * The field serves twice, as the end of the path and as the key in the body.
 */
export function setProfile(origin: string, account: Account, field: "displayname" | "avatar_url", value: string) {
  const path = `/profile/${encodeURIComponent(account.userId)}/${field}`;
  return callApi(origin, path, { method: "PUT", token: account.accessToken, body: { [field]: value } });
}

/**
 * The name is looked for inside the dialog, since the page may have a button of the same name.
 */
export async function chooseOption(page: Page, name: string): Promise<void> {
  await page.getByRole("button", { name: "More options" }).click();
  await page.getByRole("dialog", { name: "More options" }).getByRole("button", { name }).click();
}
