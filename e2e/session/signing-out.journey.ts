/*
 * Follows sessions to their end and past it: what stays in the browser, what the server learns,
 * and what the next user gets to see. The tests end a session through the app's sign-out or
 * through the API, then look at the storage, the address or the chat list of a further sign-in. A
 * link opened before the sign-in and a start with an ended session are covered too, since both
 * carry something from before the sign-in over to what follows.
 */
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, keptSession, signIn, signOut, test } from "../harness/journey.ts";

test("signing out leaves nothing of the user, and the server hears of it later if it must", async ({
  page,
  front,
  account,
}) => {
  await makeRoom(front.origin, account, { name: "Secret garden" });
  await signIn(page, account);
  await expectChats(page);
  // Read now, because the record is gone after the sign-out and the token is still needed to ask
  // the server about it.
  const { accessToken: token } = await keptSession(page);

  const restore = front.intercept(({ path }) => (path.includes("/logout") ? "drop" : undefined));
  await signOut(page);
  await page.waitForURL("**/login");
  await expect(page.getByRole("heading", { name: "Sign in" })).toBeVisible();
  // flat() puts keys and values into one text, so a name is found in either. The list of pending
  // logouts is left out: it has to stay until the server can be told.
  const left = await page.evaluate(async () => ({
    values: Object.entries(localStorage)
      .filter(([key]) => key !== "wyndlark_pending_logouts")
      .flat()
      .join("\n"),
    databases: (await indexedDB.databases()).map(({ name }) => name),
  }));
  expect(left.values).not.toContain(account.username);
  expect(left.values).not.toContain("Secret garden");
  expect(left.databases.filter((name) => /matrix-js-sdk|wyndlark-history/.test(name ?? ""))).toEqual([]);

  restore();
  await page.reload();
  // getItem gives null once the key is removed, which happens only after a start with the server
  // in reach.
  await expect.poll(() => page.evaluate(() => localStorage.getItem("wyndlark_pending_logouts"))).toBeNull();
  // The token itself is refused, so the logout did arrive and wasn't merely forgotten here.
  await expect(callApi(front.origin, "/account/whoami", { method: "GET", token })).rejects.toThrow("M_UNKNOWN_TOKEN");
});

test("a session that ends elsewhere says so, and the next user sees nothing of it", async ({
  page,
  front,
  account,
}) => {
  const roomId = await makeRoom(front.origin, account, { name: "Ann's only" });
  await signIn(page, account);
  await expectChats(page);
  const other = await page.context().newPage();
  await other.goto("/chats");
  await expectChats(other);
  // Ends every session of the user, including the browser's, although it is called with the token
  // that came with the account.
  await callApi(front.origin, "/logout/all", { token: account.accessToken });
  for (const tab of [page, other]) await expect(tab.getByText("You were signed out")).toBeVisible();
  await other.close();

  const next = await makeAccount(front.origin, "bo");
  await signIn(page, next);
  await expectChats(page);
  await expect(page.getByTestId(`room-${roomId}`)).toHaveCount(0);
});

test("a chat link opened before signing in is followed after it, once", async ({ page, front, account }) => {
  const roomId = await makeRoom(front.origin, account, { name: "Linked" });
  // The ID has to be encoded as the app's address has it: "!a:b" becomes "!a%3Ab", with the
  // exclamation mark as it was.
  const path = `/chats/${encodeURIComponent(roomId)}`;
  await page.goto(path);
  await page.waitForURL("**/login");
  await signIn(page, account);
  await page.waitForURL(`**${path}`);
  await page.goto("/chats");
  await expectChats(page);
  // The link was used up by the first sign-in; opening the list must not lead to the chat again.
  await expect(page).toHaveURL(/\/chats$/);

  await page.goto(path);
  await signOut(page);
  await page.waitForURL("**/login");
  // Steps back to pages of the user who has left. None of them may become the link that the next
  // user's sign-in follows.
  for (let times = 0; times < 2; times += 1) await page.goBack();
  await page.waitForURL("**/login");
  await signIn(page, await makeAccount(front.origin, "bo"));
  await expectChats(page);
  await expect(page).toHaveURL(/\/chats$/);
});

test("nobody signs in while a session that ended in its start is still being cleared", async ({
  newBrowser,
  front,
  account,
}) => {
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  await signIn(page, account);
  await expectChats(page);
  await page.goto("/terms");
  // Ends the session while the browser is on /terms, so the start below finds a kept session that
  // the server no longer accepts.
  await callApi(front.origin, "/logout/all", { token: account.accessToken });

  // Holding the module stretches the clearing, which makes the state in between long enough to
  // look at.
  const module = Promise.withResolvers<void>();
  await page.route("**/*.wasm", (route) => module.promise.then(() => route.continue()));
  await page.goto("/", { waitUntil: "commit" });
  await expect(page.getByText("Signing out…")).toBeVisible();
  // With the sign-in form still hidden, no new session can begin among data that is about to be
  // deleted.
  await expect(page.getByRole("heading", { name: "Sign in" })).toBeHidden();
  module.resolve();
  await expect(page.getByText("You were signed out")).toBeVisible();
  await signIn(page, account);
  await expectChats(page);
});
