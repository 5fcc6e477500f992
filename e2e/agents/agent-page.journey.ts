/*
 * Plays through an agent's page in the browser: editing, moving, deleting, and the way to its
 * chat. Some changes are made on the page and looked up on the server, others are made on the
 * server and awaited on the page. Failures come from intercepting single requests, either with a
 * status 500 or by losing the answer, and last until the returned function is called.
 */
import { makeAccount } from "../harness/accounts.ts";
import { callDirectory, makeAgent } from "../harness/directory.ts";
import { expect } from "../harness/journey.ts";
import { onServer } from "../rooms/steps.ts";
import { allowed, mine, read, test } from "./steps.ts";

test("an agent is renamed, moved and deleted on its page", async ({ front, person, agent }) => {
  const ann = await person("ann");
  const { page } = ann;
  const scout = await agent(ann, "Scout");
  await page.getByTestId("icon-nav-agents").click();
  await page.getByTestId(`agent-${scout.userId}`).click();
  const name = page.getByTestId("input-agent-name");
  await name.fill("Scout ");
  // A blank at the end doesn't count as a change, so there is nothing to save yet.
  await expect(page.getByTestId("button-save-agent")).toBeHidden();
  await name.fill("Ranger");

  // What isn't saved asks before it goes, and outlasts a look elsewhere.
  await page.getByTestId("button-settings-back").click();
  await page.getByTestId("dialog-discard-agent").getByRole("button", { name: "Keep editing" }).click();
  await page.getByTestId("icon-nav-chats").click();
  await page.goBack();
  // The draft has outlived both the way to the chats and the way back.
  await expect(name).toHaveValue("Ranger");
  // Only the update is refused; for every other path the function gives undefined and the request
  // goes its normal way.
  const undoRefusal = front.intercept(({ path }) => (path.endsWith("/update") ? { status: 500 } : undefined));
  await page.getByTestId("button-save-agent").click();
  const failure = page.getByText("Your changes weren't saved. Try again.");
  await expect(failure).toBeVisible();
  undoRefusal();
  await page.getByTestId("button-save-agent").click();
  await expect(page.getByTestId("text-agent-name")).toHaveText("Ranger");
  // Looks once, without waiting: the old failure must be gone by the time the new name shows. A
  // waiting expectation would also pass if it went later.
  expect(await failure.isVisible()).toBe(false);
  await expect(page.getByTestId("button-save-agent")).toBeHidden();
  // Asks the server, since the page could show the new name without having saved it.
  expect(await read(front.origin, ann, `/profile/${scout.userId}`)).toMatchObject({ displayname: "Ranger" });

  // The browser lets the test read the clipboard back only with this permission.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.getByTestId("button-move-agent").click();
  await page.getByTestId("dialog-move-agent").getByTestId("button-copy-setup-command").click();
  await expect(page.getByTestId("button-copy-setup-command")).toHaveText("Copied");
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain(`connect @${scout.username} --move (`);
  await page.getByRole("button", { name: "Done" }).click();

  const undo = front.intercept(({ path }) => (path.endsWith("/delete") ? { status: 500 } : undefined));
  await page.getByTestId("button-delete-agent").click();
  await page.getByTestId("button-confirm-delete-agent").click();
  await expect(page.getByText("The agent wasn't deleted. Try again.")).toBeVisible();
  undo();
  // Deleted, though the page never hears of it.
  const undoLoss = front.intercept(({ path }) => (path.endsWith("/delete") ? "lose" : undefined));
  // The dialog has stayed open after the failure, so it can be confirmed again without a new click
  // on delete.
  await page.getByTestId("button-confirm-delete-agent").click();
  await expect(page).toHaveURL("/agents");
  undoLoss();
  await expect(page.getByTestId("text-agents-empty")).toBeVisible();
  // Opens the address of the deleted agent afresh, which must end in an explanation and not in an
  // empty form.
  await page.goto(`/agents/${encodeURIComponent(scout.userId)}`);
  await expect(page.getByText("Not one of your agents")).toBeVisible();
  expect(await mine(front.origin, ann)).toEqual([]);
});

test("texts as long as the directory takes stay whole, and longer ones are held back", async ({ front, person }) => {
  const ann = await person("ann", { phone: true });
  const { page } = ann;
  // Both texts are exactly at their limits, 80 and 500 characters.
  const [longName, longAbout] = ["n".repeat(80), "a".repeat(500)];
  const { userId } = await makeAgent(front.origin, ann, longName, { about: longAbout });
  await page.goto(`/agents/${encodeURIComponent(userId)}`);
  await expect(page.getByTestId("input-agent-name")).toHaveValue(longName);
  const save = page.getByTestId("button-save-agent");
  // The caret has to be behind the last character, so that the text is added there. The 500
  // characters and the 8 of "and more" make the 508 in the counter.
  await page.getByTestId("input-agent-about").press("Control+End");
  await page.keyboard.insertText("and more");
  // The field keeps what is too long instead of cutting it; only saving is held back.
  await expect(page.getByTestId("input-agent-about")).toHaveValue(`${longAbout}and more`);
  await expect(page.getByText("508 / 500")).toBeVisible();
  await expect(save).toBeDisabled();
  await page.getByTestId("input-agent-about").fill(longAbout);
  // Filling in the old text again leaves nothing to save. One character less makes a change, and
  // 499 are expected on the server.
  await page.getByTestId("input-agent-about").press("Backspace");
  await save.click();
  await expect.poll(() => mine(front.origin, ann)).toMatchObject([{ about: "a".repeat(499) }]);
  // Saving the other field must not have shortened the name.
  expect(await read(front.origin, ann, `/profile/${userId}`)).toMatchObject({ displayname: longName });

  await page.getByTestId("input-agent-about").fill("Short");
  await page.getByTestId("button-settings-back").click();
  // The other way out of the question that the first test answered with "Keep editing".
  await page.getByTestId("button-discard-agent").click();
  await expect(page).toHaveURL("/agents");
});

test("a list that didn't load says nothing about whose an agent is", async ({ front, account, person }) => {
  const { userId } = await makeAgent(front.origin, account, "Scout");
  // Set before the page opens, so that already its first request for the list fails.
  const undo = front.intercept(({ path }) => (path.endsWith("/mine") ? { status: 500 } : undefined));
  const { page } = await person(account);
  await page.goto(`/agents/${encodeURIComponent(userId)}`);
  // With no list, the page can't know whose the agent is, so it must not say "Not one of your
  // agents" here.
  await expect(page.getByText("Your agents didn't load")).toBeVisible();
  undo();
  await page.getByTestId("button-agents-retry").click();
  await expect(page.getByTestId("text-agent-name")).toHaveText("Scout");
});

test("a change from another device doesn't take away what is being typed", async ({ front, person }) => {
  const ann = await person("ann");
  const { page } = ann;
  const { userId } = await makeAgent(front.origin, ann, "Scout", { about: "Looks" });
  // Until an agent has its backup, its page keeps asking for it.
  await allowed(front.origin, ann, userId, "Desk");
  await page.goto(`/agents/${encodeURIComponent(userId)}`);
  await page.getByTestId("input-agent-name").fill("Ranger");
  await callDirectory(front.origin, "update", { user_id: userId, about: "Reviews" }, ann);
  // Nobody has typed in this field, so it takes the new text from the server, while the name keeps
  // its unsaved draft.
  await expect(page.getByTestId("input-agent-about")).toHaveValue("Reviews");
  await expect(page.getByTestId("input-agent-name")).toHaveValue("Ranger");

  // What both have changed is the user's to decide.
  await page.getByTestId("input-agent-about").fill("Reviews and tests");
  // Now both sides have moved away from "Reviews": the page to "Reviews and tests", the server to
  // "Reviews texts". Neither may silently replace the other.
  await callDirectory(front.origin, "update", { user_id: userId, about: "Reviews texts" }, ann);
  await expect(page.getByTestId("saved-meanwhile")).toContainText("Reviews texts");
  // Saving waits for the decision, or it would overwrite the other device's text unasked.
  await expect(page.getByTestId("button-save-agent")).toBeDisabled();
  await page.getByRole("button", { name: "Keep mine" }).click();
  await page.getByTestId("button-save-agent").click();
  await expect.poll(() => mine(front.origin, ann)).toMatchObject([{ about: "Reviews and tests" }]);
});

test("an agent's page leads to its chat also once a colleague is in it", async ({ front, person }) => {
  const [ann, bo] = await Promise.all([person("ann"), makeAccount(front.origin, "bo")]);
  const { page } = ann;
  const anns = onServer(front.origin, ann);
  const { userId, roomId } = await makeAgent(front.origin, ann, "Scout");
  await page.goto(`/agents/${encodeURIComponent(userId)}`);
  // The chat must be on record as the direct one with this agent before a third member comes in;
  // the test is about such a chat that has grown.
  await expect.poll(() => anns.data("m.direct")).toMatchObject({ [userId]: [roomId] });
  await anns.act(roomId, "invite", { user_id: bo.userId });
  await onServer(front.origin, bo).act(roomId, "join");
  // After reloading, the page has to find the chat again with the colleague already in it.
  await page.reload();
  await page.getByTestId("button-message-agent").click();
  await expect(page.locator(`[data-room-id="${roomId}"]`)).toBeVisible();
  // Ann, the agent and bo.
  await expect(page.getByTestId("chat-member-count")).toContainText("3");
});
