/*
 * Takes signing in by password and replacing a forgotten password through their failures to the
 * chats. The front plays a busy, slow or vanished server, and its intercepts are lifted before the
 * step that must succeed; a faked clock spares the long waits. The reset involves two devices: the
 * page that asks for it, and a laptop that is signed out by it and then signs in again.
 */
import { callHomeserver } from "../../deployment/homeserver/callHomeserver.ts";
import { expectAccessible } from "../harness/accessible.ts";
import { callApi } from "../harness/accounts.ts";
import { expectChats, signIn } from "../harness/journey.ts";
import { row, write } from "../sending/chatOfTwo.ts";
import { openChat } from "../timeline/timeline.ts";
import { expect, test } from "./mailJourney.ts";

const isLogin = (path: string) => path.endsWith("/v3/login");

test("signing in by password: a wrong one, a busy server, a slow one, and in the end the chats", async ({
  page,
  front,
  account,
}) => {
  // The clock has to be faked before the page loads, or its countdown would run in real time.
  await page.clock.install();
  // Left over from a sign-out that never finished.
  await page.addInitScript(() => localStorage.setItem("wyndlark_access_token", "leftover"), []);
  await page.goto("/login/email");
  const button = page.getByTestId("button-login");
  const error = page.getByTestId("text-login-error");
  // The space at the end stays in the field, so the later sign-ins work only if it does no harm.
  await page.getByTestId("input-username").fill(`${account.username} `);
  await page.getByTestId("input-password").fill("wrong");
  await button.click();
  await expect(error).toContainText("isn't right");
  await expect(page.getByTestId("input-password")).toBeFocused();
  await expectAccessible(page);

  // 61,000 ms shows as 1:01, and the 62 seconds run below take it past its end.
  const busyServer = { status: 429, body: { errcode: "M_LIMIT_EXCEEDED", retry_after_ms: 61_000 } };
  const calm = front.intercept(({ method, path }) => (method === "POST" && isLogin(path) ? busyServer : undefined));
  await button.click();
  await expect(button).toHaveText("Try again in 1:01");
  await expect(button).toBeDisabled();
  calm();
  await page.clock.runFor(62_000);
  await expect(button).toHaveText("Sign in");
  await expect(error).toBeHidden();

  // The user gives up waiting: the answer that comes after all must not sign them in.
  await page.getByTestId("input-password").fill(account.password);
  const answer = Promise.withResolvers<void>();
  // Holds the login back until Cancel has been pressed. Returning undefined then lets it through,
  // so the server does make a session.
  const hurry = front.intercept(async ({ method, path }) => {
    if (method === "POST" && isLogin(path)) await answer.promise;
    return undefined;
  });
  await button.click();
  await expect(button).toHaveText("Signing in…");
  await page.clock.runFor(12_000);
  await page.getByRole("button", { name: "Cancel" }).click();
  // Set up before the answer is let go, so it can't be missed. The token in it is the one that
  // nobody ends up with.
  const answered = page.waitForResponse((response) => isLogin(response.url()) && response.ok());
  answer.resolve();
  const { access_token: token } = await (await answered).json();
  hurry();
  await page.clock.runFor(1000);
  await expect(button).toHaveText("Sign in");
  // Nor does it leave a device behind that nobody has.
  const whoami = () => callApi(front.origin, "/account/whoami", { method: "GET", token }).then(String, String);
  // Polled, because the token becomes invalid only some time after the late answer has come.
  await expect.poll(whoami).toContain("M_UNKNOWN_TOKEN");

  await button.click();
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
});

test("the forms fit the smallest phones", async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  for (const [path, button] of [
    ["/login/email", "button-login"],
    ["/login/forgot", "button-reset-submit"],
    ["/register", "button-register-submit"],
  ] as const) {
    await page.goto(path);
    await page.getByTestId(button).waitFor();
    // Room for sixty letters is what twenty take in the widest fonts.
    for (const field of await page.getByRole("textbox").all())
      await field.evaluate((input) => input.setAttribute("size", "60"));
    // A missing box counts as 0 + 320 = 320 and fails. Otherwise the button's right edge may reach
    // 300, which leaves 20 of the 320 pixels free.
    const place = await page.getByTestId(button).boundingBox();
    expect((place?.x ?? 0) + (place?.width ?? 320), path).toBeLessThanOrEqual(300);
  }
});

test("a server that goes away before the form's library has come leaves the form standing", async ({
  newBrowser,
  front,
  account,
}) => {
  // A service worker could answer from its cache and hide that the server is gone.
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  // As in the form's first moment, when nothing is fetched ahead yet.
  await page.addInitScript(() =>
    document.addEventListener("DOMContentLoaded", () => document.getElementById("session-parts")?.remove()),
  );
  await page.goto("/login/email");
  await page.getByTestId("input-username").fill(account.username);
  await page.getByTestId("input-password").fill(account.password);
  const comeBack = front.intercept(() => "drop");
  await page.getByTestId("button-login").click();
  await expect(page.getByTestId("text-login-error")).toContainText("Can't reach Wyndlark");
  comeBack();
  await page.getByTestId("button-login").click();
  await expect(page).toHaveURL(/\/login\/setup|\/chats/);
});

test("a forgotten password is replaced by e-mail, and the device that this signs out still opens the chats", async ({
  page,
  deployment,
  account,
  person,
  room,
  linkFor,
}) => {
  const laptop = await person(account);
  const roomId = await room([account], { name: "Harbour" });
  await openChat(laptop.page, roomId);
  await write(laptop.page, "Ferry at noon");
  // Uses the token declared on the next line, which works because the first call comes after it.
  // That token stays the old one, so the same helper later shows that the reset has ended it.
  const get = (path: string) => callApi<{ count?: number }>(deployment.origin, path, { method: "GET", token });
  const { accessToken: token } = account;
  // Waits until the key backup holds the one key of this chat, before anything signs the laptop
  // out.
  await expect.poll(async () => (await get("/room_keys/version")).count).toBe(1);

  const email = `${account.username}@example.org`;
  await callHomeserver(deployment.homeserver, `/_synapse/admin/v2/users/${encodeURIComponent(account.userId)}`, {
    method: "PUT",
    body: { threepids: [{ medium: "email", address: email }] },
  });
  await page.goto("/login/forgot");
  await page.getByTestId("input-reset-email").fill("nobody@example.org");
  await page.getByTestId("input-reset-password").fill("a brand new secret");
  await page.getByTestId("button-reset-submit").click();
  await expect(page.getByTestId("text-reset-email-error")).toContainText("No account uses this email");
  await page.getByTestId("input-reset-email").fill(email);
  await page.getByTestId("button-reset-submit").click();
  await expect(page.getByTestId("password-reset-sent")).toContainText(email);

  // The link is opened in another tab, and the page that asked for the mail has to notice by
  // itself.
  const mail = await page.context().newPage();
  await mail.goto(await linkFor(email));
  await mail.getByRole("button").click();
  const advice = "Sign in there first: it may still open your chats.";
  await expect(page.getByTestId("password-reset-done")).toContainText(advice);
  await expect(get("/account/whoami")).rejects.toThrow("401");

  const renewed = { username: email, password: "a brand new secret" };
  await signIn(page, renewed);
  // The advice is repeated on the way to giving up the old backup. The dialog for that is opened
  // but not confirmed.
  await page.getByTestId("button-enter-backup-code").click();
  await page.getByTestId("button-forgot-recovery").click();
  await expect(page.getByTestId("secure-session-forgot")).toContainText(advice);
  await page.getByTestId("button-reset-recovery").click();
  await expect(page.getByRole("dialog")).toContainText(advice);

  await laptop.page.waitForURL("**/login");
  await signIn(laptop.page, renewed);
  await expectChats(laptop.page);
  await openChat(laptop.page, roomId);
  // Written before the reset and still readable, though no step here enters a backup code on the
  // laptop.
  await expect(row(laptop.page, "Ferry at noon")).toBeVisible();
});
