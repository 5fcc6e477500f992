/*
 * Damages, blocks or removes the browser's databases between two starts of the app, and checks
 * whether it keeps the session, ends it or replaces the store. Passing troubles must cost no keys,
 * while a store that is lost for good must lead to a new sign-in. The helpers plant their changes
 * as init scripts, which take effect from the next load, so they have to be called before the
 * reload or navigation that they are meant for.
 */
import type { Page } from "@playwright/test";
import { callApi } from "../harness/accounts.ts";
import { expect, expectChats, keptSession, shortenLongWaits, signIn, signOut, test } from "../harness/journey.ts";

const CRYPTO_STORE = "matrix-js-sdk::matrix-sdk-crypto";

/** The names of the databases that the page deletes, from its next load on. */
async function watchDeletions(page: Page): Promise<string[]> {
  // The caller gets this same array at once, still empty, and it fills as the page reports
  // deletions. It must therefore be read after the start under test has finished. The real
  // deletion still takes place.
  const deleted: string[] = [];
  await page.exposeFunction("noteDeletion", (name: string) => deleted.push(name));
  await page.addInitScript(() => {
    const remove = indexedDB.deleteDatabase.bind(indexedDB);
    indexedDB.deleteDatabase = (name) => {
      (window as unknown as { noteDeletion(name: string): void }).noteDeletion(name);
      return remove(name);
    };
  });
  return deleted;
}

/** For the next loads of the page the crypto store fails with the given error, or without one doesn't answer. */
async function troubleCryptoStore(page: Page, loads: number, error?: [name: string, message: string]): Promise<void> {
  await page.addInitScript(
    ({ database, loads, error }) => {
      // sessionStorage outlives a reload of the tab, so it can count the loads. A missing entry is
      // null, which Number turns into 0, and the first load becomes 1. With `loads` at 2, loads 1
      // and 2 are troubled and the third leaves `get` alone.
      const load = Number(sessionStorage.getItem("troubled-loads")) + 1;
      sessionStorage.setItem("troubled-loads", String(load));
      if (load > loads) return;
      const read = IDBObjectStore.prototype.get;
      IDBObjectStore.prototype.get = function (key) {
        // The patch sits on the prototype and so catches reads from other databases as well; those
        // go on to the real `get`. It takes a `function` because `this` has to be the store.
        if (this.transaction.db.name !== database) return read.call(this, key);
        if (error) throw new DOMException(error[1], error[0]);
        // Nothing ever dispatches an event on this object, so whoever waits for success or error
        // waits forever.
        return Object.assign(new EventTarget(), { readyState: "pending" }) as IDBRequest;
      };
    },
    { database: CRYPTO_STORE, loads, error },
  );
}

const PASSING_TROUBLES: [string, [string, string]?][] = [
  ["hangs"],
  [
    "loses its connection",
    ["UnknownError", "Connection to Indexed Database server lost. Refresh the page to try again"],
  ],
];

for (const [trouble, error] of PASSING_TROUBLES) {
  test(`a crypto store that ${trouble} for two starts keeps its keys`, async ({ page, account }) => {
    await signIn(page, account);
    await expectChats(page);
    const session = await keptSession(page);
    const deleted = await watchDeletions(page);
    await shortenLongWaits(page);
    await troubleCryptoStore(page, 2, error);
    // The test reloads just once, while the trouble lasts for two loads, so a further start has to
    // come from the page itself.
    await page.reload();
    await expectChats(page);
    expect(await keptSession(page)).toEqual(session);
    expect(deleted).not.toContain(CRYPTO_STORE);
  });
}

test("a crypto store that stays unreadable ends the session, and a new device takes over", async ({
  page,
  front,
  account,
}) => {
  await signIn(page, account);
  await expectChats(page);
  const lost = await keptSession(page);
  await troubleCryptoStore(page, 2, ["UnknownError", "Internal error."]);
  await page.reload();
  await expect(page.getByText("You were signed out")).toBeVisible({ timeout: 45_000 });
  // Asks the server with the old token: the session must have ended there too, and not merely been
  // forgotten by the page.
  const whoami = callApi(front.origin, "/account/whoami", { method: "GET", token: lost.accessToken });
  await expect(whoami).rejects.toThrow("M_UNKNOWN_TOKEN");

  await signIn(page, account);
  await expectChats(page);
  expect((await keptSession(page)).deviceId).not.toBe(lost.deviceId);
});

test("a start that fails for an unknown reason deletes nothing, and the user can still leave", async ({
  page,
  account,
}) => {
  await signIn(page, account);
  await expectChats(page);
  await page.goto("/terms");
  await page.evaluate(async (name) => {
    const opening = indexedDB.open(name);
    await new Promise((resolve) => opening.addEventListener("success", resolve));
    const writing = opening.result.transaction("core", "readwrite");
    // Puts a plain string in the place of the account record, so the store opens normally and the
    // failure comes from its content.
    writing.objectStore("core").put("no account", "account");
    await new Promise((resolve) => writing.addEventListener("complete", resolve));
  }, CRYPTO_STORE);
  const deleted = await watchDeletions(page);
  let starts = 0;
  page.on("worker", () => (starts += 1));
  await page.goto("/");
  // Three starts or more show that the page tries again by itself, and the store must survive each
  // of those tries.
  await expect.poll(() => starts).toBeGreaterThan(2);
  expect(deleted).not.toContain(CRYPTO_STORE);
  // Each try has a worker of its own, with a copy of all rooms in it.
  await expect.poll(() => page.workers().length).toBe(1);

  await signOut(page);
  await expect(page.getByRole("heading", { name: "Sign in" })).toBeVisible({ timeout: 45_000 });
  await signIn(page, account);
  await expect(page.getByTestId("secure-session-restore")).toBeVisible();
});

test("the crypto store of another device makes way", async ({ page, account }) => {
  await signIn(page, account);
  await expectChats(page);
  // Another session's record, and nothing that tells whose the databases are.
  await page.goto("/terms");
  await page.evaluate(({ accessToken, deviceId }) => {
    // With these entries gone, the token and device id written below are all that names a session.
    // They belong to `account`, while the databases were made by the sign-in above, for another
    // device.
    for (const key of ["tamsel-session", "matrix_last_user_id", "matrix_last_device_id"]) localStorage.removeItem(key);
    localStorage.setItem("wyndlark_access_token", accessToken);
    localStorage.setItem("wyndlark_device_id", deviceId);
  }, account);
  const deleted = await watchDeletions(page);
  await page.goto("/");
  await expectChats(page);
  expect(deleted).toContain(CRYPTO_STORE);
  expect((await keptSession(page)).deviceId).toBe(account.deviceId);
});

test("a crypto store that the browser has dropped ends the session", async ({ page, account }) => {
  await signIn(page, account);
  await expectChats(page);
  // A database can't be deleted while a connection to it is open. Leaving the app's page closes
  // its connections, so that the success event can come.
  await page.goto("/terms");
  await page.evaluate(
    (name) => new Promise((resolve) => indexedDB.deleteDatabase(name).addEventListener("success", resolve)),
    CRYPTO_STORE,
  );
  await page.goto("/");
  await expect(page.getByText("You were signed out")).toBeVisible({ timeout: 45_000 });
});

test("a database that a page left half-made holds up no later start", async ({ page, front, account }) => {
  await signIn(page, account);
  await expectChats(page);
  await page.goto("/terms");
  await page.evaluate(async () => {
    // Opening a name that doesn't exist yet, without an upgrade handler, leaves an empty database
    // of version 1 that has no stores.
    const opening = indexedDB.open("matrix-js-sdk:crypto");
    await new Promise((resolve) => opening.addEventListener("success", resolve));
    opening.result.close();
  });
  const restore = front.intercept(({ path }) => (path.startsWith("/_matrix") ? "drop" : undefined));
  // The wait begins before the navigation, since a line logged earlier would be missed. The Matrix
  // requests are dropped meanwhile, so encryption has to get ready without the server.
  const encryptionRuns = page.waitForEvent("console", (line) => line.text().includes("Encryption ready!"));
  await page.goto("/");
  await encryptionRuns;
  restore();
});
