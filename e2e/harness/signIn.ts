import { expect, type Page } from "@playwright/test";
import type { Account } from "./accounts.ts";

/** Signs in on the sign-in page as a person does, and waits for the page that follows. */
export async function signIn(page: Page, account: Pick<Account, "username" | "password">): Promise<void> {
  await page.goto("/login/email");
  await page.getByTestId("input-username").fill(account.username);
  await page.getByTestId("input-password").fill(account.password);
  await page.getByTestId("button-login").click();
  await page.waitForURL(/\/(chats|login\/setup)/);
}

/** The signed-in app, with its first sync behind it. */
export async function expectChats(page: Page): Promise<void> {
  await page.waitForURL("**/chats**");
  await expect(page.getByTestId("chat-list")).toHaveAttribute("aria-busy", "false", { timeout: 45_000 });
}
