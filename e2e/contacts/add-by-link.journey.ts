/*
 * Follows links of the form /add/<username> in the browser, from copying one to landing on a
 * profile, a contact list or an offer to add. In the first journey `page` belongs to the newcomer
 * and `bo.page` to the link's owner, so the invitation is sent on one and checked on the other.
 * The second sets up its rooms before the browser opens, because they decide where a link leads.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { profileOf, setProfile } from "./steps.ts";

test("a link that is opened signed out waits through the sign-up, and adds only when asked", async ({
  page,
  person,
  front,
}) => {
  // The link is read back from the clipboard below, which the browser refuses without these
  // permissions.
  const bo = await person("bo", { permissions: ["clipboard-read", "clipboard-write"] });
  await setProfile(front.origin, bo, "displayname", "Bo Lindqvist");
  await bo.page.getByTestId("icon-nav-contacts").click();
  await bo.page.getByRole("button", { name: "Share my link" }).click();
  await bo.page.getByTitle("Copy your link").click();
  await expect(bo.page.getByText("Copied")).toBeVisible();
  const link = await bo.page.evaluate(() => navigator.clipboard.readText());
  await bo.page.getByRole("button", { name: "Done" }).click();

  // An earlier wish, which must not push this one away, nor come up later.
  await page.goto("/delete-account");
  await page.waitForURL("**/login");
  await page.goto(link);
  await expectAccessible(page);
  await page.getByRole("link", { name: "Create an account" }).click();
  await page.getByTestId("input-register-username").fill(`new-${bo.username}`);
  await page.getByTestId("input-register-password").fill("correct horse battery");
  await page.getByTestId("button-register-submit").click();
  await expect(page.getByText("You don't share any groups yet. Adding sends Bo an")).toBeVisible({ timeout: 45_000 });
  await expect(page.getByTestId("icon-nav-contacts")).toHaveAttribute("aria-current", "page");
  await expect(page.getByTestId("invitations-entry")).toBeHidden();
  // The offer to add must survive a fresh load, since "Add contact" is pressed only after it.
  await page.reload();

  await page.getByTestId("button-tour-skip").click();
  // With `times: 1` only the first attempt fails. The second press reaches the server, which shows
  // that the button still works after an error.
  await page.route("**/createRoom", (route) => route.fulfill({ status: 500, json: {} }), { times: 1 });
  await page.getByRole("button", { name: "Add contact" }).click();
  await expect(page.getByRole("alert")).toHaveText("Couldn't add them. Please try again.");
  await page.getByRole("button", { name: "Add contact" }).click();
  await expect(page).toHaveURL(/\/contacts$/);
  await expect(bo.page.getByTestId("invitations-entry")).toContainText("1 invitation waiting");
});

test("the link of a contact, one's own, and one that can't be opened just now", async ({ person, room, front }) => {
  const make = (name: string) => makeAccount(front.origin, name);
  const [account, bo, cy] = await Promise.all([make("ann"), make("bo"), make("cy")]);
  await room([bo, account], { direct: true });
  // cy shares a named group but no direct chat, so cy's link has to offer adding instead of
  // opening a profile.
  await room([cy, account], { name: "Harbour" });
  const { page } = await person(account);

  // The name is in capitals here, yet the address expected next is built from the user id as the
  // server gave it.
  await page.goto(`/add/${bo.username.toUpperCase()}`);
  await expect(page).toHaveURL(profileOf(bo));
  await page.goto(`/add/${account.username}`);
  await expect(page).toHaveURL("/contacts");

  await page.route(`**/profile/*${cy.username}*`, (route) => route.abort());
  await page.goto(`/add/${cy.username}`);
  await expect(page.getByText("Couldn't open this link")).toBeVisible();
  await page.getByRole("button", { name: "Try again" }).click();
  await page.unrouteAll();
  await expect(page.getByText(`Adding sends ${cy.username} an invitation to chat.`, { exact: true })).toBeVisible();
});
