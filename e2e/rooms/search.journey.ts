import { expectAccessible } from "../harness/accessible.ts";
import { makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { search } from "./steps.ts";

test("the search finds people, chats and messages, and somebody unlisted by their whole ID", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo, unlisted] = await Promise.all([person("ann"), peer("bo"), makeAccount(front.origin, "cy")]);
  const { page } = ann;
  await bo.client.setDisplayName("Harbour master");
  const roomId = await room([bo, ann], { name: "Harbour", encrypted: false });
  await bo.say(roomId, "The harbour closes at six");
  await expect(page.getByTestId(`room-${roomId}`)).toContainText("closes at six");

  // This homeserver lists everybody.
  await page.route("**/user_directory/search", (route) => route.fulfill({ json: { limited: false, results: [] } }));
  const results = await search(page, "harbour");
  await expect(results.getByRole("heading")).toHaveText(["Contacts", "Chats", "Messages"]);
  await expect(results.getByRole("button")).toHaveCount(3);
  await expectAccessible(page);
  await results.getByRole("button", { name: "closes at six" }).click();
  await expect(page.getByTestId("conversation")).toContainText("closes at six");
  await expect(page.getByTestId("chats-sidebar")).toHaveAttribute("data-messaging-search", "false");

  for (const nobody of [unlisted.username, ann.userId, "@nobody:localhost"]) {
    await search(page, nobody);
    await expect(results).toContainText(`No results for “${nobody}”`);
  }
  await search(page, unlisted.userId);
  await expect(results.getByRole("button")).toContainText([unlisted.username]);

  await page.route("**/user_directory/search", (route) => route.fulfill({ status: 500 }));
  await search(page, unlisted.username);
  await expect(results.getByRole("alert")).toContainText("Couldn’t search the directory");
  await page.unrouteAll();
  await results.getByRole("button", { name: "Retry contacts" }).click();
  await expect(results.getByRole("button")).toContainText([unlisted.username]);

  await page.getByRole("button", { name: "Clear search" }).click();
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
});

test("a search that no line reaches says so only where one searches, and comes with the line", async ({
  person,
  room,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const roomId = await room([ann], { name: "Harbour" });
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
  const failure = page.getByTestId("chats-sidebar").getByRole("alert");

  await page.context().setOffline(true);
  await page.getByRole("textbox", { name: "Search all conversations" }).fill("harb");
  await expect(failure).toContainText("Couldn’t search messages");
  await page.keyboard.press("Escape");
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
  await expect(failure).toBeHidden();

  await page.getByRole("textbox", { name: "Search all conversations" }).fill("harb");
  await expect(failure).toBeVisible();
  await page.context().setOffline(false);
  await expect(page.getByTestId("global-search-results").getByRole("button", { name: "Harbour" })).toBeVisible();
  await expect(failure).toBeHidden();
});
