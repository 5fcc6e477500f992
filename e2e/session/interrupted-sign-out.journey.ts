/*
 * Cuts a sign-out short just after it has noted that a cleanup is due, and checks that the next
 * start completes it. The same reader, left, gives the user's keys and the client's databases
 * before and after.
 */
import { expect, expectChats, signIn, signOut, test } from "../harness/journey.ts";

test("a sign-out whose page dies is finished at the next start", async ({ page, account }) => {
  await signIn(page, account);
  await expectChats(page);
  // The user ID goes in as an argument, since a function run in the page can't see the test's
  // variables.
  const left = () =>
    page.evaluate(async (userId) => {
      const databases = (await indexedDB.databases()).map(({ name }) => name ?? "");
      const keys = Object.keys(localStorage).filter((key) => key.includes(userId));
      return [...keys, ...databases.filter((name) => name.startsWith("matrix-js-sdk"))];
    }, account.userId);
  expect(await left()).not.toEqual([]);

  // Nothing more is deleted once the clearing has begun: the page is on its way out.
  await page.evaluate(() => {
    const write = Storage.prototype.setItem;
    // The real write comes first, so the note survives the page. Only then are both kinds of
    // deletion disabled and the page sent away; other keys are written as usual.
    Storage.prototype.setItem = function (key, value) {
      write.call(this, key, value);
      if (key !== "wyndlark_pending_device_cleanup") return;
      Storage.prototype.removeItem = () => {};
      indexedDB.deleteDatabase = () => {
        throw new Error("The page is gone");
      };
      location.href = "about:blank";
    };
  });
  await signOut(page);
  await page.waitForURL("about:blank");

  await page.goto("/");
  await page.waitForURL("**/login");
  await expect.poll(left).toEqual([]);
});
