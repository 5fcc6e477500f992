import { expect, expectChats, signIn, test } from "../harness/journey.ts";

test("of two tabs only the one in use runs, and both end together", async ({ newBrowser, front, account }) => {
  const browser = await newBrowser();
  const first = await browser.newPage();
  await signIn(first, account);
  await expectChats(first);

  const failures: Error[] = [];
  first.on("pageerror", (error) => failures.push(error));
  const second = await browser.newPage();
  await second.goto("/chats");
  await expectChats(second);
  const syncsOf = async (milliseconds: number) => {
    const from = Date.now();
    await second.waitForTimeout(milliseconds);
    return front.requests.filter(({ path, startedAt }) => path.includes("/v3/sync") && startedAt >= from).length;
  };
  expect(await syncsOf(3000)).toBeLessThanOrEqual(1);
  expect(failures).toEqual([]);

  // The user comes back to the first tab, which takes over and loads anew.
  await first.bringToFront();
  await Promise.all([first.waitForEvent("load"), first.mouse.click(800, 300)]);
  await expectChats(first);

  await first.getByTestId("icon-nav-settings").click();
  await first.getByTestId("settings-row-sign-out").click();
  await first.getByTestId("button-confirm-sign-out").click();
  await first.waitForURL("**/login");
  await second.waitForURL("**/login");
});
