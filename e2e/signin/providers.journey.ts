import { randomUUID } from "node:crypto";
import type { Page } from "@playwright/test";
import { expect, test } from "./mailJourney.ts";

const signedInAs = (page: Page) => page.evaluate(() => localStorage.getItem("wyndlark_user_id"));

test("an account that came through a provider is told so, and can have a password too", async ({
  page,
  newBrowser,
  linkFor,
}) => {
  const name = `Ann ${randomUUID().slice(0, 8)}`;
  const email = `${name.slice(4)}@example.org`;
  await page.goto("/login");
  await page.getByTestId("button-sso-google").click();
  await page.getByLabel("Name").fill(name);
  await page.getByLabel("Email address").fill(email);
  await page.getByRole("button", { name: "Continue" }).click();
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  const userId = await signedInAs(page);
  expect(await page.evaluate(() => localStorage.getItem("wyndlark.ssoAccounts"))).toBe(`{"${userId}":"google"}`);

  const other = await (await newBrowser()).newPage();
  await other.goto("/login/email");
  await other.getByTestId("input-username").fill(email);
  await other.getByTestId("input-password").fill("a guess");
  await other.getByTestId("button-login").click();
  await expect(other.getByTestId("text-login-error")).toHaveText("This account signs in with Google.");
  await expect(other.getByTestId("button-sso-google")).toBeVisible();
  await expect(other.getByTestId("button-sso-apple")).toBeHidden();

  await other.getByRole("link", { name: "Add a password" }).click();
  await expect(other.getByTestId("input-reset-email")).toHaveValue(email);
  await other.getByTestId("input-reset-password").fill("correct horse battery");
  await other.getByTestId("button-reset-submit").click();
  await expect(other.getByTestId("password-reset-sent")).toContainText(email);
  const mailed = await other.context().newPage();
  await mailed.goto(await linkFor(email));
  await mailed.getByRole("button").click();
  await expect(other.getByTestId("password-reset-done")).toContainText("Password added");

  await other.goto("/login/email");
  await other.getByTestId("input-username").fill(`${email} `);
  await other.getByTestId("input-password").fill("correct horse battery");
  await other.getByTestId("button-login").click();
  await expect(other).toHaveURL(/\/login\/setup|\/chats/);
  expect(await signedInAs(other)).toBe(userId);
});
