/*
 * Walks through signing in by way of an outside provider, from the button on the log-in page to
 * the session the page keeps in localStorage. The helpers end with a click and don't wait for its
 * outcome, so each test waits for a page or text that shows the result before it reads storage.
 * Intercepts at the front hold, refuse or rewrite chosen requests and hand back a function that
 * lifts them again; an answer of undefined lets the request through. Where a second device
 * matters, it gets a browser with storage of its own.
 */
import { randomInt, randomUUID } from "node:crypto";
import type { Page } from "@playwright/test";
import type { LoggedRequest } from "../../deployment/front/requestLog.ts";
import { callApi } from "../harness/accounts.ts";
import { keptSession } from "../harness/journey.ts";
import { expectChats } from "../harness/signIn.ts";
import { goOnWithoutOthers } from "../security/steps.ts";
import { expect, test } from "./mailJourney.ts";

/** The question for the server's ways to sign in. */
const isList = ({ method, path }: LoggedRequest) => method === "GET" && path.endsWith("/v3/login");

/**
 * Gives null when no id is kept, which the last test takes to mean that nobody is signed in.
 */
const signedInAs = (page: Page) => page.evaluate(() => localStorage.getItem("wyndlark_user_id"));

/** On the provider's page. */
async function sayWho(provider: Page, email: string, name = "Ann"): Promise<void> {
  // Both fields are filled each time, so the name has a default for the tests that don't look at
  // it.
  await provider.getByLabel("Name").fill(name);
  await provider.getByLabel("Email address").fill(email);
  await provider.getByRole("button", { name: "Continue" }).click();
}

async function signInByGoogle(page: Page, email: string): Promise<void> {
  // Ends while the provider still sends the browser back. A caller that reads the session straight
  // away would find nothing yet.
  await page.goto("/login");
  await page.getByTestId("button-sso-google").click();
  await sayWho(page, email);
}

test("what stands there stays where it is when the server's answers come in", async ({ page, front }) => {
  // Two widths by two paths make four rounds, each with its own page load and its own hold.
  for (const width of [1280, 390]) {
    await page.setViewportSize({ width, height: 800 });
    for (const [path, name] of [
      ["/login", "Continue with email"],
      ["/register", "Create account"],
    ] as const) {
      // Held requests get this promise as their answer and hang until it resolves. It resolves to
      // undefined, just what the other requests get at once, so they then go on to the server. A
      // settled promise can't hold anything, hence a new one each round.
      const { promise: answered, resolve: answer } = Promise.withResolvers<undefined>();
      // The form for signing up waits for what it has to ask.
      const isHeld = (request: LoggedRequest) =>
        isList(request) || (path === "/login" && request.path.endsWith("/v3/register"));
      // Set before the page is opened, since the page asks for these lists while it loads.
      const undo = front.intercept((request) => (isHeld(request) ? answered : undefined));
      await page.goto(path);
      const pressed = page.getByText(name, { exact: true });
      await expect(pressed).toBeVisible();
      // Measured while the answers are still held, so this is the place before anything could be
      // added.
      const place = await pressed.boundingBox();
      await expect(page.getByTestId("button-sso-google")).toBeHidden();
      answer(undefined);
      // What the answers bring has to be on the page before the second measurement. Without this
      // wait the places would be equal merely because nothing had changed yet.
      await expect(page.getByTestId("button-sso-google")).toBeVisible();
      // This link hangs on the second held answer, the one from /v3/register, which is held on
      // /login only.
      if (path === "/login") await expect(page.getByRole("link", { name: "Create an account" })).toBeVisible();
      expect(await pressed.boundingBox(), `${path} at ${width}`).toEqual(place);
      undo();
    }
  }
});

test("an account that came through a provider is told so, and can have a password too", async ({
  page,
  front,
  newBrowser,
  linkFor,
}) => {
  // Many people's addresses are only digits, which no username may be.
  const email = `${randomInt(1e9, 1e10)}@example.org`;
  const name = `Ann ${email.slice(0, 10)}`;
  const back = front.intercept((request) => (isList(request) ? { status: 502 } : undefined));
  // With the clock stopped, only the network's return can bring the providers.
  await page.clock.install();
  // The clock can only be paused at a time ahead of it, hence the extra minute.
  await page.clock.pauseAt(Date.now() + 60_000);
  // The wait starts together with the loading, so the answer can't slip by unseen. It has to be
  // the 502: if the fault were lifted earlier, the first question would succeed and the event
  // below would prove nothing.
  await Promise.all([page.waitForResponse("**/v3/login"), page.goto("/login")]);
  await expect(page.getByTestId("button-sso-google")).toBeHidden();
  // Lifted before the event, or the new question would run into the 502 as well.
  back();
  await page.evaluate(() => dispatchEvent(new Event("online")));
  await expect(page.getByTestId("button-sso-google")).toBeVisible();
  await page.clock.resume();
  await page.getByTestId("button-sso-google").click();
  await sayWho(page, email, name);
  // A finished sign-in may land on either page. Only after that is the user's id in storage.
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  const userId = await signedInAs(page);
  // Compared as a whole string, so there must be one entry and no other.
  expect(await page.evaluate(() => localStorage.getItem("wyndlark.ssoAccounts"))).toBe(`{"${userId}":"google"}`);

  // This browser has none of the first one's storage, so it can't know the provider from
  // wyndlark.ssoAccounts.
  const other = await (await newBrowser()).newPage();
  await other.goto("/register");
  await other.getByTestId("input-register-email").fill(email);
  await other.getByTestId("input-register-displayname").fill(name);
  await other.getByTestId("input-register-password").fill("correct horse battery");
  await other.getByTestId("button-register-submit").click();
  await expect(other.getByTestId("email-in-use")).toContainText(`${email} signs in with Google.`);

  await other.goto("/login/email");
  await other.getByTestId("input-username").fill(email);
  // The account has no password yet, so any guess must lead to the provider's name and not to a
  // complaint about the password.
  await other.getByTestId("input-password").fill("a guess");
  await other.getByTestId("button-login").click();
  await expect(other.getByTestId("text-login-error")).toHaveText("This account signs in with Google.");
  await expect(other.getByTestId("button-sso-google")).toBeVisible();
  await expect(other.getByTestId("button-sso-apple")).toBeHidden();

  await other.getByRole("link", { name: "Add a password" }).click();
  // The address comes along from the log-in form, so the user needn't type it twice.
  await expect(other.getByTestId("input-reset-email")).toHaveValue(email);
  await other.getByTestId("input-reset-password").fill("correct horse battery");
  await other.getByTestId("button-reset-submit").click();
  await expect(other.getByTestId("password-reset-sent")).toContainText(email);
  const mailed = await other.context().newPage();
  await mailed.goto(await linkFor(email));
  // Opening the link isn't enough, its page wants a click. The page that asked for the mail isn't
  // touched and has to notice by itself.
  await mailed.getByRole("button").click();
  await expect(other.getByTestId("password-reset-done")).toContainText("Password added");

  await other.goto("/login/email");
  // The space at the end is meant: an address pasted with one must still sign in.
  await other.getByTestId("input-username").fill(`${email} `);
  await other.getByTestId("input-password").fill("correct horse battery");
  await other.getByTestId("button-login").click();
  await expect(other).toHaveURL(/\/login\/setup|\/chats/);
  // The same id as in the first browser shows that the password went to the existing account and
  // didn't make a second one.
  expect(await signedInAs(other)).toBe(userId);
  const token = (await page.evaluate(() => localStorage.getItem("wyndlark_access_token"))) ?? "";
  // The first session's token still works, so adding a password hasn't signed that device out.
  expect(await callApi(front.origin, "/account/whoami", { method: "GET", token })).toMatchObject({ user_id: userId });
});

test("a provider's account signs out a device that it no longer uses", async ({
  page,
  front,
  homeserver,
  newBrowser,
}) => {
  const email = `${randomUUID().slice(0, 8)}@example.org`;
  const old = await (await newBrowser()).newPage();
  await signInByGoogle(old, email);
  await expectChats(old);
  // Read before the page closes. The id picks the device out of the list later, and the token
  // tells at the end whether it is really signed out.
  const { deviceId, accessToken } = await keptSession(old);
  await old.close();
  await signInByGoogle(page, email);
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
  const { accessToken: token } = await keptSession(page);
  // The real list with one date changed, since a test can't wait a month. It is fetched from the
  // homeserver itself, because a request through the front would meet this same intercept again.
  const answerAgain = front.intercept(async ({ method, path }) => {
    if (method !== "GET" || !path.endsWith("/v3/devices")) return undefined;
    type Devices = { devices: { device_id: string }[] };
    const { devices } = await callApi<Devices>(homeserver.url, "/devices", { method, token });
    // 31 days of 24 hours at 3,600,000 ms each are 2,678,400,000 ms.
    const monthAgo = Date.now() - 31 * 24 * 3600_000;
    const aged = devices.map((one) => (one.device_id === deviceId ? { ...one, last_seen_ts: monthAgo } : one));
    return { status: 200, body: { devices: aged } };
  });
  await page.getByRole("button", { name: "Open Chats" }).click();
  await page.getByRole("button", { name: "Skip" }).click();
  await page.getByTestId("icon-nav-settings").click();
  await page.getByTestId("settings-row-devices").click();
  // The count of 1 also shows that the device in use isn't offered for signing out.
  await page.getByRole("button", { name: "Sign out 1 unused device" }).click();
  // Names match by part unless exact is set, and "Sign out 1 unused device" contains this one.
  await page.getByRole("button", { name: "Sign out", exact: true }).click();
  // The provider opens in a page of its own. Waiting for it has to begin before the click, or it
  // could open unnoticed.
  const [provider] = await Promise.all([
    page.context().waitForEvent("page"),
    page.getByTestId("button-uia-provider").click(),
  ]);
  await provider.getByRole("link", { name: "Google" }).click();
  await sayWho(provider, email);
  await expect(page.getByTestId(`device-${deviceId}`)).toBeHidden();
  answerAgain();
  // A row that is gone from the page proves little; the 401 shows that the server has dropped the
  // old session.
  await expect(callApi(front.origin, "/account/whoami", { method: "GET", token: accessToken })).rejects.toThrow("401");
});

test("a provider's account whose first set-up broke off gets its backup through the provider", async ({
  page,
  front,
  newBrowser,
}) => {
  const email = `${randomUUID().slice(0, 8)}@example.org`;
  // Refuses to create a backup, so the first set-up can't get past that step.
  const allow = front.intercept(({ method, path }) =>
    method === "POST" && path.endsWith("/room_keys/version") ? { status: 403 } : undefined,
  );
  const first = await (await newBrowser()).newPage();
  await signInByGoogle(first, email);
  // The set-up has to have reached this step before the page closes. What remains is an account
  // without a backup.
  await expect(first.getByTestId("secure-session-create")).toBeVisible();
  await first.close();
  // Lifted before the second sign-in, whose set-up would otherwise be refused too.
  allow();

  await signInByGoogle(page, email);
  await goOnWithoutOthers(page);
  // This account was made through the provider and has no password to confirm with, so it confirms
  // there, in a page of its own.
  const [provider] = await Promise.all([
    page.context().waitForEvent("page"),
    page.getByTestId("button-uia-provider").click(),
  ]);
  await provider.getByRole("link", { name: "Google" }).click();
  await sayWho(provider, email);
  await expectChats(page);
  const token = (await page.evaluate(() => localStorage.getItem("wyndlark_access_token"))) ?? "";
  // Asks the server for the backup instead of trusting what the page shows.
  expect(await callApi(front.origin, "/room_keys/version", { method: "GET", token })).toHaveProperty("version");
});

test("a link with somebody else's log-in token signs nobody in", async ({ page, front, newBrowser }) => {
  // Page routes don't see requests that a service worker makes, so there must be none here.
  const attacker = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  // They keep the token for their link.
  await attacker.route("**/v3/login", (route) =>
    route.request().method() === "POST" ? route.abort() : route.continue(),
  );
  // Only the POST is stopped, so the token in the address stays unspent. The GET has to pass, or
  // there would be no provider's button to click.
  await signInByGoogle(attacker, `${randomUUID().slice(0, 8)}@example.org`);
  await expect(attacker.getByRole("alert")).toContainText("didn't finish");
  const logins = () => front.requests.filter(({ method, path }) => method === "POST" && path.endsWith("/v3/login"));
  // Counted just before the link is opened, so that only log-ins caused by the link can add to it.
  const before = logins().length;
  await page.goto(attacker.url());
  // The alert shows that the page is done with the link; counting earlier could miss a request
  // still to come.
  await expect(page.getByRole("alert")).toContainText("didn't finish");
  expect(logins()).toHaveLength(before);
  expect(await signedInAs(page)).toBeNull();
  // From there the user can sign in themselves.
  await page.getByRole("button", { name: "Try Google again" }).click();
  await sayWho(page, `${randomUUID().slice(0, 8)}@example.org`);
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
});
