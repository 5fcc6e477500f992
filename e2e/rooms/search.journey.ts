/*
 * Exercises the search over all conversations, whose results bring together chats, people and
 * messages. Journeys type into its field, mostly through `search`, and read the results pane,
 * while routes laid over the user directory make that source empty, failing or slow at will. They
 * also cover encrypted messages after a reload, and a search that begins offline and completes
 * once the connection is back.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { makeAccount } from "../harness/accounts.ts";
import { expect, test } from "../harness/journey.ts";
import { bury } from "../threads/threadPane.ts";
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
  // `results` is a locator and looks the pane up anew at each use, so it also serves the later
  // searches in this journey.
  const results = await search(page, "harbour");
  await expect(results.getByRole("heading")).toHaveText(["Chats", "Contacts", "Messages"]);
  // One hit of each kind: the room "Harbour", bo as "Harbour master", and the message. As the
  // directory answers with nothing, bo has to be found through what the client already knows.
  await expect(results.getByRole("button")).toHaveCount(3);
  await expectAccessible(page);
  await results.getByRole("button", { name: "closes at six" }).click();
  await expect(page.getByTestId("conversation")).toContainText("closes at six");
  await expect(page.getByTestId("chats-sidebar")).toHaveAttribute("data-messaging-search", "false");

  // Three ways to find nobody: a bare username while the directory is empty, the user's own ID,
  // and an ID without an account.
  for (const nobody of [unlisted.username, ann.userId, "@nobody:localhost"]) {
    await search(page, nobody);
    await expect(results).toContainText(`No results for “${nobody}”`);
  }
  // The directory still answers with nothing, so the whole ID must be enough by itself.
  await search(page, unlisted.userId);
  await expect(results.getByRole("button")).toContainText([unlisted.username]);

  // Playwright asks the route added last first, so this failure hides the empty answer above.
  // `unrouteAll` then removes both, and the retry reaches the real directory.
  await page.route("**/user_directory/search", (route) => route.fulfill({ status: 500 }));
  await search(page, unlisted.username);
  await expect(results.getByRole("alert")).toContainText("Couldn’t search the directory");
  await page.unrouteAll();
  await results.getByRole("button", { name: "Retry contacts" }).click();
  await expect(results.getByRole("button")).toContainText([unlisted.username]);

  await page.getByRole("button", { name: "Clear search" }).click();
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
});

test("people who come in late move no chat", async ({ person, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  await room([ann], { name: "Harbour" });
  // Holds back the directory's answer until the chat's place has been measured, so that the person
  // surely comes in after it.
  const answer = Promise.withResolvers<object[]>();
  await page.route("**/user_directory/search", async (route) =>
    route.fulfill({ json: { limited: false, results: await answer.promise } }),
  );
  const results = await search(page, "harb");
  // Without `exact`, this would match "Harbour eva" too once she appears, and the locator would no
  // longer mean one button.
  const chat = results.getByRole("button", { name: "Harbour", exact: true });
  await expect(chat).toBeVisible();
  const place = await chat.boundingBox();
  answer.resolve([{ user_id: "@eva:b", display_name: "Harbour eva" }]);
  await expect(results.getByRole("button", { name: "Harbour eva" })).toBeVisible();
  expect(await chat.boundingBox()).toEqual(place);
});

test("after a start, the search finds the messages of encrypted chats that weren't opened yet", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [harbour, quay] = [await room([bo, ann], { name: "Harbour" }), await room([bo, ann], { name: "Quay" })];
  await bo.say(harbour, "The tide was early");
  await bo.say(quay, "The tide turns at noon");
  // More than the client keeps of a room.
  await bury(bo, harbour, 60);
  await page.getByTestId(`room-${harbour}`).click();
  // Waits for the end of the chatter, so that the pause below isn't used up while messages still
  // come in. Its three seconds leave one to spare.
  await expect(page.getByTestId("conversation")).toContainText("Chatter 59");
  // The history is kept once nothing new has come for two seconds.
  await page.waitForTimeout(3000);
  // After the reload neither chat is opened before the search, so "was early", buried under 60
  // messages, has to come from what was kept.
  await page.reload();
  await expect(page.getByTestId(`room-${quay}`)).toContainText("turns at noon");
  const hits = (await search(page, "the tide")).locator(".found-message");
  // What is found while some already show stands below those.
  await expect(hits.filter({ hasText: "turns at noon" })).toBeVisible();
  await hits.filter({ hasText: "was early" }).click();
  await expect(page.getByTestId("conversation")).toContainText("The tide was early");
});

test("a search that no line reaches says so only where one searches, and comes with the line", async ({
  person,
  room,
}) => {
  const ann = await person("ann");
  const { page } = ann;
  const roomId = await room([ann], { name: "Harbour" });
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
  // Looks in the sidebar only, so an alert elsewhere on the page doesn't count.
  const failure = page.getByTestId("chats-sidebar").getByRole("alert");

  await page.context().setOffline(true);
  await page.getByRole("textbox", { name: "Search all conversations" }).fill("harb");
  await expect(failure).toContainText("Couldn’t search messages");
  await page.keyboard.press("Escape");
  await expect(page.getByTestId(`room-${roomId}`)).toBeVisible();
  await expect(failure).toBeHidden();

  await page.getByRole("textbox", { name: "Search all conversations" }).fill("harb");
  await expect(failure).toBeVisible();
  // Nothing is typed again after this: the waiting search has to complete by itself and take its
  // alert away.
  await page.context().setOffline(false);
  await expect(page.getByTestId("global-search-results").getByRole("button", { name: "Harbour" })).toBeVisible();
  await expect(failure).toBeHidden();
});
