/*
 * Checks how a session ends when something is in the way: a server that doesn't answer properly, a
 * logout from elsewhere, or a page that dies before its databases are deleted. The tests bring
 * about the fault with front.intercept, callApi or a replaced browser method, and then poll
 * localStorage and IndexedDB through the small readers at the top until nothing of the user is
 * left.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { expect, signIn, test } from "../harness/journey.ts";

/**
 * Returns right after the confirmation, without waiting for the outcome, because one caller ends
 * at /login and another at about:blank.
 */
async function signOut(page: Page): Promise<void> {
  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId("settings-row-sign-out").click();
  await page.getByTestId("button-confirm-sign-out").click();
}

const storedKeys = (page: Page) => page.evaluate(() => Object.keys(localStorage));
const storedToken = (page: Page) => page.evaluate(() => localStorage.getItem("wyndlark_access_token") ?? "");
/**
 * flatMap drops databases without a name or with another prefix, and leaves a plain list of
 * strings to compare with [].
 */
const clientDatabases = (page: Page) =>
  page.evaluate(async () =>
    (await indexedDB.databases()).flatMap(({ name }) => (name?.startsWith("matrix-js-sdk") ? [name] : [])),
  );

test("signing out with the server down leaves nothing here, and ends the session there later", async ({
  page,
  front,
  account,
}) => {
  await signIn(page, account);
  await page.waitForURL(/\/chats/);
  const token = await storedToken(page);
  const whoami = () => callApi(front.origin, "/account/whoami", { method: "GET", token });

  // Applies to every Matrix path, including the whoami call below, so it has to be lifted before
  // the token can be tried.
  const serverBack = front.intercept(({ path }) => (path.startsWith("/_matrix/") ? { status: 502 } : undefined));
  await signOut(page);
  await page.waitForURL("/login");
  await expect.poll(() => clientDatabases(page)).toEqual([]);
  // The key wyndlark_pending_logouts matches neither condition, so it may stay: the logout still
  // has to be delivered.
  expect((await storedKeys(page)).filter((key) => key.includes(account.userId) || key.startsWith("matrix_"))).toEqual([]);
  serverBack();
  // Throws if the token has ended already. That it passes here shows that the logout comes only
  // after the reload.
  await whoami();

  await page.reload();
  // An answer and a rejection both become text, so that the poll can go on comparing until the
  // rejection names the error.
  await expect.poll(() => whoami().then(String, String)).toContain("M_UNKNOWN_TOKEN");
  expect(await storedKeys(page)).not.toContain("wyndlark_pending_logouts");
});

test("a session ended from elsewhere says so, and a page that dies meanwhile leaves nothing behind", async ({
  page,
  front,
  account,
}) => {
  await signIn(page, account);
  await page.waitForURL(/\/chats/);
  await callApi(front.origin, "/logout", { token: await storedToken(page) });
  await expect(page.getByText("You were signed out")).toBeVisible();
  await expect.poll(() => clientDatabases(page)).toEqual([]);

  await signIn(page, account);
  await page.waitForURL(/\/chats/);
  // Waits until something is kept under the user's ID, so that its absence at the end means it was
  // deleted.
  await expect.poll(() => storedKeys(page)).toContain(`wyndlark.kept.profile.${account.userId}`);
  // The deletion of the databases never begins: the page is gone first.
  await page.evaluate(() => {
    // Leaves the page and throws, so the deletion neither happens nor seems to succeed. The
    // replacement dies with this document; the page loaded from "/" has the browser's own method
    // again.
    indexedDB.deleteDatabase = () => {
      location.href = "about:blank";
      throw new Error("The page is gone");
    };
  });
  await signOut(page);
  await page.waitForURL("about:blank");
  await page.goto("/");
  await expect(page.getByTestId("input-username").or(page.getByRole("button").first())).toBeVisible();
  await expect.poll(() => clientDatabases(page)).toEqual([]);
  await expect.poll(async () => (await storedKeys(page)).filter((key) => key.includes(account.userId))).toEqual([]);
});
