/*
 * Follows sign-ups and password resets that can end only once a mailed link has been opened.
 * fillSignUp brings the page to the notice that a mail is on its way, and linkFor then gives the
 * link out of that mail. The tests mostly open the link with a plain fetch from outside the
 * browser, so the page has to find out by asking the server again. In between they leave, reload
 * or overtake the waiting page, and then check whose session is in storage or what the user is
 * told.
 */
import { randomUUID } from "node:crypto";
import type { Page } from "@playwright/test";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { signOut } from "../harness/journey.ts";
import { expect, test } from "./mailJourney.ts";

/**
 * Returns only when the notice is up, so a caller can go straight on to linkFor. The address is
 * random, which gives each test its own mail and account.
 */
async function fillSignUp(page: Page, name: string): Promise<string> {
  const email = `${randomUUID().slice(0, 8)}@example.org`;
  await page.goto("/register");
  await page.getByTestId("input-register-email").fill(email);
  await page.getByTestId("input-register-displayname").fill(name);
  await page.getByTestId("input-register-password").fill("correct horse battery");
  await page.getByTestId("button-register-submit").click();
  await expect(page.getByTestId("register-email-sent")).toContainText(email);
  return email;
}

const signedInAs = (page: Page) => page.evaluate(() => localStorage.getItem("wyndlark_user_id"));

test("a name becomes a username, and the account opens by itself after the link", async ({ page, front, linkFor }) => {
  // The name has no Latin letter, so the username has to be made from its sound: 张三 becomes
  // zhangsan.
  const email = await fillSignUp(page, "张三");
  await expectAccessible(page);

  // The user leaves the page for the mail, and the phone cuts its connection meanwhile.
  await page.getByTestId("link-check-email-sign-in").click();
  await expect(page.getByText(`Open the link we sent to ${email}`)).toBeVisible();
  // The first, third and every other odd try is cut off, the even ones get a 502, so the page
  // meets both kinds of failure.
  let faults = 0;
  const restore = front.intercept(({ path }) => {
    if (!path.endsWith("/register")) return undefined;
    faults += 1;
    return faults % 2 ? "drop" : { status: 502 };
  });
  // More than one fault means that both kinds have happened, and that the page tried again after
  // the first.
  await expect.poll(() => faults).toBeGreaterThan(1);
  restore();
  // Comes after the faults are lifted. No click follows: the page must open the account by its own
  // next try.
  await fetch(await linkFor(email));
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  expect(await signedInAs(page)).toBe("@zhangsan:localhost");
});

test("a sign-up and a new password go on after their page was dropped, with the same mail", async ({
  page,
  front,
  linkFor,
}) => {
  // Counts the requests for a mail of both kinds, for signing up and for a new password.
  const mails = () => front.requests.filter(({ path }) => path.endsWith("/requestToken")).length;
  const email = await fillSignUp(page, "Dropped");
  // Taken after the sign-up's own mail, which is therefore already in the number.
  const before = mails();
  await fetch(await linkFor(email));
  // Loads the app anew, so whatever it held only in memory is lost.
  await page.goto("/login/email");
  await expect(page.getByTestId("left-link-signUp")).toContainText(email);
  // The typed password must not be written to storage, which is why the user has to enter it again
  // below.
  expect(await page.evaluate(() => JSON.stringify(sessionStorage))).not.toContain("correct horse");
  await page.getByRole("link", { name: "enter your new password again" }).click();
  await expect(page.getByTestId("input-register-displayname")).toHaveValue("Dropped");
  await page.getByTestId("input-register-password").fill("correct horse battery");
  // Goes on with the address already confirmed, so no second link is opened here.
  await page.getByTestId("button-register-submit").click();
  await expect(page).toHaveURL(/\/chats/);
  expect(await signedInAs(page)).toBe("@dropped:localhost");
  await page.getByRole("button", { name: "Skip" }).click();
  await signOut(page);
  await page.waitForURL("**/login");
  // A sign-up that has ended must not be offered again. Checked only after /login is reached,
  // where such an offer would stand.
  await expect(page.getByTestId("left-link-signUp")).toBeHidden();

  await page.goto("/login/forgot");
  await page.getByTestId("input-reset-email").fill(email);
  await page.getByTestId("input-reset-password").fill("a brand new secret");
  await page.getByTestId("button-reset-submit").click();
  await expect(page.getByTestId("password-reset-sent")).toBeVisible();
  // Loses the typed password as before, while the address survives and is filled in again.
  await page.reload();
  await expect(page.getByTestId("left-link-newPassword")).toContainText(email);
  await expect(page.getByTestId("input-reset-email")).toHaveValue(email);
  await page.getByTestId("input-reset-password").fill("a brand new secret");
  // Takes up the reset that is already under way; the count at the end would show another mail.
  await page.getByTestId("button-reset-submit").click();
  await expect(page.getByTestId("password-reset-sent")).toBeVisible();
  const mailed = await page.context().newPage();
  await mailed.goto(await linkFor(email));
  await mailed.getByRole("button").click();
  await expect(page.getByTestId("password-reset-done")).toBeVisible();
  // The one added mail is the first reset's. Neither the resumed sign-up nor the submit after the
  // reload asked for its own.
  expect(mails()).toBe(before + 1);
});

test("a username taken while the link waited is told beside the name", async ({ page, front, linkFor }) => {
  const name = `lark-${randomUUID().slice(0, 8)}`;
  // Typed in capitals, the name clashes only by way of the username made from it: LARK-1A2B3C4D
  // becomes lark-1a2b3c4d.
  const email = await fillSignUp(page, name.toUpperCase());
  // The dummy step asks for no mail, so this account exists after a single request and overtakes
  // the one that waits.
  const rival = { username: name, password: "another secret", auth: { type: "m.login.dummy" } };
  await callApi(front.origin, "/register", { body: rival });
  await fetch(await linkFor(email));
  await expect(page.getByTestId("text-register-name-error")).toHaveText(/already taken/);
  // The form comes back with its address, so the user has only to pick another name.
  await expect(page.getByTestId("input-register-email")).toHaveValue(email);
});

test("a forgotten sign-up leaves the account alone that was signed in to since", async ({ page, account, linkFor }) => {
  const email = await fillSignUp(page, "Forgotten");
  // Leaves the notice but doesn't call off the sign-up, which goes on waiting for its link.
  await page.getByTestId("link-check-email-sign-in").click();
  await page.getByRole("link", { name: "Continue with email" }).click();
  await page.getByTestId("input-username").fill(account.username);
  await page.getByTestId("input-password").fill(account.password);
  await page.getByTestId("button-login").click();
  // The other session has to be in place before the link is opened, otherwise the sign-up could
  // rightly take the empty seat.
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  await fetch(await linkFor(email));
  // Longer than the sign-up waits between two tries.
  await page.waitForTimeout(4000);
  expect(await signedInAs(page)).toBe(account.userId);
});

test("a link opened late doesn't replace the session of another tab", async ({ page, account, linkFor }) => {
  const email = await fillSignUp(page, "Late");
  // As a tab that slept finds it: no event has told of the other's sign-in.
  await page.evaluate(({ accessToken, userId }) => {
    // A storage event goes only to the other documents of an origin, not to the one that writes,
    // so this page isn't told.
    localStorage.setItem("wyndlark_access_token", accessToken);
    localStorage.setItem("wyndlark_user_id", userId);
  }, account);
  await fetch(await linkFor(email));
  // The notice goes once the page has dealt with the opened link. Before that, the id below would
  // be unchanged in any case.
  await expect(page.getByTestId("register-email-sent")).toBeHidden();
  expect(await signedInAs(page)).toBe(account.userId);
});

test("a sign-up that fails after its page was left says why", async ({ page, front, linkFor }) => {
  const name = `lark-${randomUUID().slice(0, 8)}`;
  const email = await fillSignUp(page, name);
  // The form is gone from here on, so the reason can't stand beside the name and has to show on
  // the log-in page.
  await page.getByTestId("link-check-email-sign-in").click();
  const rival = { username: name, password: "another secret", auth: { type: "m.login.dummy" } };
  // The name is taken before the link is opened, so the sign-up has no chance to succeed first.
  await callApi(front.origin, "/register", { body: rival });
  await fetch(await linkFor(email));
  await expect(page.getByTestId("text-sign-up-failure")).toContainText("already taken");
});

test("a second password reset ends the first, also after its page was left", async ({ page, linkFor }) => {
  const email = await fillSignUp(page, "Forgetful");
  // A reset needs an existing account, so the sign-up is first brought to its end and signed out.
  await fetch(await linkFor(email));
  await expect(page).toHaveURL(/\/chats/);
  await page.getByRole("button", { name: "Skip" }).click();
  await signOut(page);

  const tried: string[] = [];
  // The address is tested first, so a body is read only from requests that set a password.
  page.on(
    "request",
    (request) => request.url().endsWith("/account/password") && tried.push(request.postDataJSON().new_password),
  );
  // Neither link is opened, so both resets are left while they still wait.
  for (const password of ["the abandoned one", "the wanted one"]) {
    await page.getByRole("link", { name: "Continue with email" }).click();
    await page.getByRole("link", { name: "Forgot" }).click();
    await page.getByTestId("input-reset-email").fill(email);
    await page.getByTestId("input-reset-password").fill(password);
    await page.getByTestId("button-reset-submit").click();
    await page.getByTestId("link-check-email-sign-in").click();
  }
  // Drops what was sent up to now, since the first reset had every right to try before the second
  // began.
  tried.length = 0;
  // Waiting for two tries gives a reset that is still alive time to show itself before its absence
  // is checked.
  await expect.poll(() => tried.length).toBeGreaterThan(1);
  expect(tried).not.toContain("the abandoned one");
});
