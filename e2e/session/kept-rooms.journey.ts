/*
 * Checks that chats kept in the browser appear after a reload, whether the server, the network,
 * the WebAssembly module or the worker is there or not. The tests first let untilKept pass, then
 * break one thing, reload, and look at the chat list. One test instead runs on a clock that it
 * moves by hand, to show that a short outage isn't mentioned.
 */
import type { Page } from "@playwright/test";
import { makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, shortenLongWaits, signIn, test } from "../harness/journey.ts";

/** The client writes what it keeps a little after each answer. */
async function untilKept(page: Page): Promise<void> {
  // That the database exists doesn't mean that it is filled, hence the further wait after this
  // one.
  await page.waitForFunction(async () =>
    (await indexedDB.databases()).some(({ name }) => name?.includes("wyndlark-rooms")),
  );
  await page.waitForTimeout(1500);
}

test("chats show at once after a reload, with the server and without it", async ({ page, front, account }) => {
  const roomId = await makeRoom(front.origin, account, { name: "Ferry to Gotland" });
  await signIn(page, account);
  await expectChats(page);
  const room = page.getByTestId(`room-${roomId}`);
  await expect(room).toHaveText(/Ferry to Gotland/);
  await untilKept(page);

  const reloadedAt = Date.now();
  await page.reload();
  await expect(room).toBeVisible();
  const syncs = () =>
    front.requests.filter(({ path, startedAt }) => path.includes("/v3/sync") && startedAt >= reloadedAt);
  // Without at least one sync the loop below would have nothing to check and would pass.
  await expect.poll(() => syncs().length).toBeGreaterThan(0);
  // "since=" shows that the client went on from where it had stopped, instead of loading
  // everything anew.
  for (const { path } of syncs()) expect(path).toContain("since=");

  // Only Matrix paths are affected; the app's own files still come, so the reload itself works.
  const restore = front.intercept(({ path }) => (path.startsWith("/_matrix") ? "drop" : undefined));
  await page.reload();
  await expect(room).toBeVisible();
  const pill = page.getByTestId("network-status");
  await expect(pill).toHaveAttribute("data-status", /offline|reconnecting/);
  restore();
  // The pill has to be seen as online before it goes. Looking only for its absence would also pass
  // if it vanished while still offline.
  await expect(pill).toHaveAttribute("data-status", "online");
  await expect(pill).toBeHidden();
});

test("an outage of three seconds stays unmentioned", async ({ page, front, account }) => {
  // Has to come before the app loads, so that its timers are made on the controlled clock.
  await page.clock.install();
  await signIn(page, account);
  await expectChats(page);
  // From here on the page's timers move only with runFor, which makes the lengths below exact
  // however slow the machine is.
  await page.clock.pauseAt(Date.now() + 10_000);
  // The client draws how long it rests after a failure: the longest.
  await page.evaluate(() => void (Math.random = () => 0.999));

  const restore = front.intercept(({ path }) => (path.includes("/v3/sync") ? { status: 502 } : undefined));
  // Listens before the room is made, since the message could otherwise pass unheard.
  const noticed = page.waitForEvent("console", (line) => line.text().includes("Starting keep-alive"));
  // The request that waits at the server is past the fault: news make it return, so that the next one meets it.
  await makeRoom(front.origin, account);
  await noticed;
  await page.clock.runFor(3000);
  restore();

  // Set up before the clock moves. A sync that waits up to 30 seconds for news shows that the
  // client is back to its normal round.
  const waitsForNewsAgain = page.waitForRequest(/\/v3\/sync.*timeout=30000/);
  await page.clock.runFor(1500);
  await waitsForNewsAgain;
  await page.clock.runFor(1000);
  // By now 3000 + 1500 + 1000 = 5500 ms have passed on the page's clock since the failure was
  // noticed. The count is read at once, without waiting for a pill to go away.
  expect(await page.getByTestId("network-status").count()).toBe(0);
  await page.clock.resume();
});

test("chats come up by themselves after starts that failed", async ({ newBrowser, front, account }) => {
  const roomId = await makeRoom(front.origin, account, { name: "Ferry to Gotland" });
  // Requests that a service worker makes would pass by page.route, so the failing module needs a
  // browser without one.
  const page = await (await newBrowser({ serviceWorkers: "block" })).newPage();
  // The route reads this at each request, so the module can go and come back without a new route.
  let moduleIsThere = true;
  await page.route("**/*.wasm", (route) => (moduleIsThere ? route.continue() : route.abort()));
  await signIn(page, account);
  await expectChats(page);
  await untilKept(page);

  moduleIsThere = false;
  await shortenLongWaits(page);
  await page.reload();
  // Made after the reload, while the module is missing: its name can't be in the kept data, so it
  // tells a list from the store from one that is up to date.
  await makeRoom(front.origin, account, { name: "Night train" });
  await page.waitForTimeout(4000);
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
  await expect(page.getByTestId("chat-list")).not.toContainText("Night train");
  moduleIsThere = true;
  // No reload comes before this; the app has to try again by itself.
  await expect(page.getByTestId("chat-list")).toContainText("Night train");
});

test("chats are kept also where the worker for them can't start", async ({ newBrowser, front, account }) => {
  await makeRoom(front.origin, account, { name: "Ferry to Gotland" });
  const page = await (await newBrowser()).newPage();
  const allowWorker = front.intercept(({ path }) => (path.startsWith("/assets/worker-") ? { status: 404 } : undefined));
  await signIn(page, account);
  await expectChats(page);
  await untilKept(page);
  // Confirms that the 404 took effect, so that the rooms were kept without a worker.
  expect(page.workers()).toEqual([]);

  const answerAgain = front.intercept(({ path }) => (path.startsWith("/_matrix") ? "drop" : undefined));
  await page.reload();
  await expect(page.getByTestId("chat-list")).toContainText("Ferry to Gotland");
  answerAgain();
  allowWorker();
});
