import { makeRoom } from "../harness/accounts.ts";
import { expect, expectChats, signOut, test } from "../harness/journey.ts";
import { attach, choose, row, textFile } from "../sending/chatOfTwo.ts";

test("of two tabs only the one in use runs, and both end together", async ({ person, front, account }) => {
  const notes = await makeRoom(front.origin, account, { name: "Notes" });
  const { page: first } = await person(account);

  await first.getByTestId(`room-${notes}`).click();
  const box = first.getByTestId("input-message");
  await box.fill("Don't forget");
  await attach(first, textFile("list.txt"));

  const failures: Error[] = [];
  first.on("pageerror", (error) => failures.push(error));
  const second = await first.context().newPage();
  await second.goto("/chats");
  await expectChats(second);
  // News would make a client of the first tab ask for more.
  const syncsOfFirst: string[] = [];
  first.on("request", (request) => request.url().includes("/v3/sync") && syncsOfFirst.push(request.url()));
  await makeRoom(front.origin, account, { name: "News" });
  await expect(second.getByTestId("chat-list")).toContainText("News");
  expect(syncsOfFirst).toEqual([]);
  expect(first.workers()).toEqual([]);
  expect(failures).toEqual([]);

  // The user comes back to the first tab, which takes over and loads anew. What they have there isn't lost, nor what they
  // send in its last moment.
  await first.bringToFront();
  await box.press("Enter");
  await Promise.all([first.waitForEvent("load"), first.mouse.click(800, 300)]);
  await expectChats(first);
  await expect(first.getByTestId("waiting-attachment")).toHaveCount(1);
  await box.press("Enter");
  await expect(row(first, "list.txt")).toBeVisible();
  await expect(row(first, "Don't forget").getByRole("img", { name: "Sent" })).toBeVisible();

  await choose(first, "Don't forget", "Edit");
  await box.fill("Don't forget the milk");
  for (const tab of [second, first]) {
    await tab.bringToFront();
    await Promise.all([tab.waitForEvent("load"), tab.mouse.click(800, 300)]);
    await expectChats(tab);
  }
  await expect(box).toHaveValue("Don't forget the milk");
  await box.press("Enter");
  await expect(row(first, "Don't forget the milk")).toBeVisible();

  await signOut(first);
  await first.waitForURL("**/login");
  await second.waitForURL("**/login");
});
