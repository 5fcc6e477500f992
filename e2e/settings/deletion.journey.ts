/*
 * Deletes accounts through /delete-account with both proofs the page accepts here, the account's
 * password and a confirmation at Google in a second page. The server has the last word: whoami is
 * called with a token from before, which must be refused once the account is gone and must work as
 * long as it should live. The second test runs in one browser context throughout, because a
 * confirmation that is still awaited is kept in its localStorage.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { makeAgent } from "../harness/directory.ts";
import { expect, expectChats, keptSession, signIn } from "../harness/journey.ts";
import { test } from "../signin/mailJourney.ts";
import { button, closeSettings } from "./steps.ts";

const DELETED = "Your account has been deleted.";

test("a visitor who asks for the deletion signs in, and deletes the account by password", async ({
  page,
  account,
  front,
}) => {
  await makeAgent(front.origin, account, "Scout");
  await page.goto("/delete-account");
  await page.waitForURL("**/login");
  await signIn(page, account);
  await expect(page.getByText("Your agents are deleted")).toBeVisible({ timeout: 45_000 });
  const password = page.getByLabel("Password", { exact: true });
  await password.fill("a guess");
  await password.press("Enter");
  await expect(page.getByRole("alert")).toHaveText("That password isn't right.");
  await expectAccessible(page);
  await password.fill(account.password);
  await button(page, "Delete account").click();
  await expect(page.getByText(DELETED)).toBeVisible();
  // callApi rejects with the status in its message, so a refused token shows as an error
  // containing 401.
  const whoami = callApi(front.origin, "/account/whoami", { method: "GET", token: account.accessToken });
  await expect(whoami).rejects.toThrow("401");
});

test("a provider's confirmation deletes after a reload, but not once the page was left", async ({
  newBrowser,
  front,
}) => {
  const page = await (await newBrowser()).newPage();
  // A fresh address for each run, so that the provider's sign-in doesn't land in an account from
  // an earlier one.
  const email = `${randomUUID().slice(0, 8)}@example.org`;
  const sayWho = async (provider: Page) => {
    await provider.getByLabel("Name").fill("Ann");
    await provider.getByLabel("Email address").fill(email);
    await provider.getByRole("button", { name: "Continue" }).click();
  };
  const confirmOn = async (provider: Page) => {
    await provider.getByRole("link", { name: "Google" }).click();
    await sayWho(provider);
    await provider.waitForURL("**/oidc/callback**");
  };
  // Opens the deletion page and hands back the provider's page, still unconfirmed. The caller
  // chooses whether to close it or to confirm there later.
  const start = async () => {
    await page.goto("/delete-account");
    const [provider] = await Promise.all([
      page.context().waitForEvent("page"),
      button(page, "Continue with Google").click(),
    ]);
    await expect(button(page, "Open Google again")).toBeVisible();
    return provider;
  };
  const waiting = () => page.evaluate(() => localStorage.getItem("wyndlark.deleteConfirmation"));
  await page.goto("/login");
  await page.getByTestId("button-sso-google").click();
  await sayWho(page);
  await expectChats(page);
  await page.getByTestId("button-tour-skip").click();
  const { accessToken: token } = await keptSession(page);

  // Moving to another settings page and closing the settings must both call the deletion off.
  // Seeing the entry first makes sure that leaving is what cleared it.
  for (const leave of [() => page.getByTestId("settings-row-language").click(), () => closeSettings(page)]) {
    await (await start()).close();
    expect(await waiting()).not.toBeNull();
    await leave();
    await expect.poll(waiting).toBeNull();
  }
  // Escape is the third way out, and this time the provider's page stays open and confirms late.
  // The account must survive that, so the whoami below simply has to succeed.
  const calledOff = await start();
  await page.keyboard.press("Escape");
  await confirmOn(calledOff);
  await page.reload();
  await expectChats(page);
  await expect(page.getByRole("dialog")).toBeHidden();
  await callApi(front.origin, "/account/whoami", { method: "GET", token });

  const provider = await start();
  await page.reload();
  // The reload kept the request, but Google hasn't answered yet, so pressing the button must bring
  // a message and not a deletion.
  await button(page, "Delete account").click();
  await expect(page.getByRole("alert")).toContainText("Google hasn't confirmed it's you yet.");
  // The phone's system ends the app while its user is at the provider.
  await page.goto("/terms");
  // The confirmation arrives while the app's page is elsewhere. Opening the chats afterwards is
  // enough to carry the deletion out.
  await confirmOn(provider);
  await page.setViewportSize({ width: 390, height: 844 });
  await page.goto("/chats");
  await expect(page.getByText(DELETED)).toBeVisible();
  await expect(callApi(front.origin, "/account/whoami", { method: "GET", token })).rejects.toThrow("401");
});
