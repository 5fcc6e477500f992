/*
 * Runs Playwright journeys on the tie between a browser and its Matrix device: when a sign-in gets
 * the former device ID back, when a long idle device is removed, and whether the client's
 * databases go at the sign-out. A journey signs in, waits for the chats and then compares what
 * keptSession, the server's device list or IndexedDB tell with an earlier state. loseSessionRecord
 * leaves the databases behind without their session, which is the starting point for the tests on
 * returning users and on a second user.
 */
import type { Page } from "@playwright/test";
import type { IMyDevice } from "matrix-js-sdk";
import { callApi, makeAccount, makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, keptSession, signIn, signOut, test } from "../harness/journey.ts";

const DAY_MS = 24 * 60 * 60 * 1000;

/** The session's record is gone, without a sign-out: the databases stay. */
async function loseSessionRecord(page: Page): Promise<void> {
  // localStorage belongs to an origin, so the keys can be removed only from a page of the app
  // itself.
  await page.goto("/terms");
  await page.evaluate(() => {
    for (const key of ["tamsel-session", "wyndlark_access_token"]) localStorage.removeItem(key);
  });
}

test("a device's ID comes back only together with its keys", async ({ page, account }) => {
  await signIn(page, account);
  await expectChats(page);
  const { deviceId } = await keptSession(page);

  await loseSessionRecord(page);
  await signIn(page, account);
  await expectChats(page);
  // The databases with the keys are still there, so the same user gets the same device again.
  expect((await keptSession(page)).deviceId).toBe(deviceId);

  await signOut(page);
  await page.waitForURL("**/login");
  await signIn(page, account);
  // A real sign-out has removed the keys. An old ID without them would be a device that can't read
  // what is sent to it, hence a new one.
  expect((await keptSession(page)).deviceId).not.toBe(deviceId);
});

test("whoever signs in where another never signed out sees nothing of theirs", async ({ page, front, account }) => {
  await makeRoom(front.origin, account, { name: "Ann's only" });
  await signIn(page, account);
  await expectChats(page);
  const { deviceId } = await keptSession(page);
  await loseSessionRecord(page);

  const next = await makeAccount(front.origin, "bo");
  await makeRoom(front.origin, next, { name: "Bo's own" });
  // Taken before the second sign-in, so that the first user's own initial sync isn't counted
  // below.
  const signedInAt = Date.now();
  await signIn(page, next);
  await expectChats(page);
  await expect(page.getByTestId("chat-list")).toContainText("Bo's own");
  await expect(page.getByTestId("chat-list")).not.toContainText("Ann's only");
  expect((await keptSession(page)).deviceId).not.toBe(deviceId);
  // The sign-in page and the app both start the client: there is one, and it starts from nothing.
  const firstSyncs = front.requests.filter(
    ({ path, startedAt }) => startedAt >= signedInAt && path.includes("/v3/sync?") && !path.includes("since="),
  );
  // A sync without "since=" asks for everything. Two clients would give 2 here, and a client that
  // went on from the first user's store would give 0.
  expect(firstSyncs).toHaveLength(1);
});

test("a device that nobody has used for months goes at the next sign-in by password", async ({
  page,
  front,
  account,
}) => {
  // The route changes only what the page reads, and it has to be in place before the sign-in. The
  // server's own list keeps its true times.
  await page.route("**/v3/devices", async (route) => {
    const { devices }: { devices: IMyDevice[] } = await (await route.fetch()).json();
    for (const device of devices) {
      // 61 days are 5,270,400,000 ms. Only the device that came with the account is made old; the
      // one of this sign-in keeps its time.
      if (device.device_id === account.deviceId) device.last_seen_ts = Date.now() - 61 * DAY_MS;
    }
    await route.fulfill({ json: { devices } });
  });
  await signIn(page, account);
  await expectChats(page);
  const { accessToken: token, deviceId } = await keptSession(page);
  const devices = () => callApi(front.origin, "/devices", { method: "GET", token });
  // callApi asks from the test process, past the route above. toMatchObject compares the length of
  // arrays too, so a leftover second device fails this.
  await expect.poll(devices).toMatchObject({ devices: [{ device_id: deviceId }] });
});

test("a browser that can't list its databases starts, and signs out without a trace", async ({ page, account }) => {
  // The script runs before the app's own ones at each load. It keeps a bound copy of the method
  // first, since the test itself still has to list the databases after the app no longer can.
  await page.addInitScript(() => {
    Object.assign(window, { listDatabases: indexedDB.databases.bind(indexedDB) });
    Reflect.deleteProperty(IDBFactory.prototype, "databases");
  });
  const clientDatabases = () =>
    page.evaluate(async () => {
      const databases = await (window as unknown as { listDatabases: IDBFactory["databases"] }).listDatabases();
      return databases.filter(({ name }) => name?.startsWith("matrix-js-sdk"));
    });
  await signIn(page, account);
  await expectChats(page);
  // Shows that the prefix finds something while signed in; without this, the empty list at the end
  // would prove little.
  expect(await clientDatabases()).not.toEqual([]);
  await signOut(page);
  await expect(page.getByRole("heading", { name: "Sign in" })).toBeVisible({ timeout: 15_000 });
  // Read once, without polling: the databases must be gone by the time the heading is visible.
  expect(await clientDatabases()).toEqual([]);
});
