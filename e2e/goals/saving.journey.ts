/*
 * Checks how messages and files get into a goal, how they leave it, and what remains when only
 * part of a change goes through. Things are saved from a message's menu, from the goal's own add
 * sheet, or by a peer replying to the goal's root with saved(eventId). Two tests count sends
 * inside the fault handler, so that one change of a batch succeeds and another fails, and then
 * expect the next try to make up only for what is missing.
 */
import { expectAccessible } from "../harness/accessible.ts";
import { expect } from "../harness/journey.ts";
import { post } from "../media/madeFiles.ts";
import { choose, isSend, row, test } from "../sending/chatOfTwo.ts";
import { bury } from "../threads/threadPane.ts";
import { openGoal, reply, saved, startGoal } from "./steps.ts";

test("a message is saved to goals from its menu, and what didn't go goes with the next try", async ({
  chat,
  fault,
}) => {
  const { page, bo, roomId } = chat;
  for (const title of ["First goal", "Second goal"]) await startGoal(bo, roomId, { title });
  await expect(row(page, "Second goal")).toBeVisible();
  const sheet = page.getByTestId("save-to-goal-sheet");
  const choice = (title: string) =>
    sheet.getByTestId("save-goal-choice").filter({ hasText: title }).getByRole("checkbox");

  await choose(page, "Ahoy", "Save to goal");
  await expect(sheet).toContainText("Ahoy");
  await expectAccessible(page);
  // Second goal is ticked first and so is sent first. That's why the failure below is expected to
  // name First goal.
  await choice("Second goal").check();
  await choice("First goal").check();
  let sends = 0;
  // The counter moves only for sends. The first makes it 1 and passes; the second makes it 2 and
  // gets a 403, as would any later one until mend is called.
  const mend = fault((request) => (isSend(request) && (sends += 1) > 1 ? { status: 403 } : undefined));
  await sheet.getByTestId("button-save-goal-done").click();
  await expect(sheet.getByRole("alert")).toContainText("Couldn't change First goal.");
  // Whoever has read that can leave.
  await page.keyboard.press("Escape");
  await expect(sheet).toBeHidden();
  mend();
  await choose(page, "Ahoy", "Save to goal");
  await choice("First goal").check();
  // Done isn't pressed this time: closing the sheet also sends what was ticked.
  await page.keyboard.press("Escape");
  await expect(sheet).toBeHidden();
  // Either order of the goals will do. "Saved to First goal, Second goal" matches as "First goal,
  // Second" followed by the last " goal".
  await expect(row(page, "Ahoy").getByTestId("saved-to-line")).toHaveText(
    /^Saved to (First goal, Second|Second goal, First) goal$/,
  );
  const changes = await bo.texts(roomId);
  // One for each goal. The refused send left nothing in the room, and Second goal wasn't sent
  // again with the next try.
  expect(changes.filter((text) => text === "Saved to the goal: Ahoy")).toHaveLength(2);

  await choose(page, "Ahoy", "Save to goal");
  await choice("Second goal").uncheck();
  // Leaves for the form of a new goal with a change still open. On return the new goal must be
  // ticked and Second goal still unticked.
  await sheet.getByTestId("button-save-new-goal").click();
  await page.getByTestId("input-goal-title").fill("Third goal");
  await page.getByTestId("button-start-goal").click();
  await expect(choice("Third goal")).toBeChecked();
  await expect(choice("Second goal")).not.toBeChecked();
  await page.locator(".overlay-wash").click({ position: { x: 5, y: 5 } });
  // Closing by a click beside the sheet sends both kinds of change, the removal and the addition.
  await expect(row(page, "Ahoy").getByTestId("saved-to-line")).toHaveText("Saved to First goal, Third goal");
});

test("on a phone, long names stay in the chat, and a saved line can be read to its end", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = await Promise.all([person("ann", { phone: true }), peer("bo")]);
  const { page } = ann;
  const roomId = await room([bo, ann], { name: "Harbour" });
  const line = `We sail with the tide, ${"and come back with the next, ".repeat(4)}at eight`;
  const eventId = await bo.say(roomId, line);
  const titles = ["Sail to Hull before the storms set in", "Repair the lamps along the quay"];
  // The innermost await runs first, so each goal exists before the line is saved to it.
  for (const title of titles) await reply(bo, roomId, await startGoal(bo, roomId, { title }), saved(eventId));
  await page.getByTestId(`room-${roomId}`).click();
  const savedTo = page.getByTestId("saved-to-line");
  await expect(savedTo).toContainText(titles[0]!);
  await expect(savedTo).toContainText(titles[1]!);
  const { x = 0, width = 0 } = (await savedTo.boundingBox()) ?? {};
  // The right edge has to stay left of 374, that is 390 less 16, however long the two names are.
  expect(x + width).toBeLessThan(390 - 16);

  const goal = await openGoal(page, titles[0]!);
  const bubble = goal.getByTestId("saved-bubble").getByRole("button").first();
  await expect(bubble).toHaveAttribute("aria-expanded", "false");
  await bubble.tap();
  const words = goal.getByTestId("saved-text");
  await expect(words).toHaveText(line);
  // The text check reads the whole line even if part of it is cut off. Only comparing the heights
  // shows that nothing is left to scroll; a pixel of rounding is allowed.
  expect(await words.evaluate((box) => box.scrollHeight - box.clientHeight)).toBeLessThan(2);
});

test("a file from far back is offered for a goal as well", async ({ account, person, peer, room }) => {
  const bo = await peer("bo");
  const roomId = await room([bo, account], { name: "Harbour", encrypted: false });
  await post(bo, roomId, "m.file", { name: "tides.txt", mimeType: "text/plain", buffer: Buffer.from("Low at noon") });
  await bury(bo, roomId);
  await startGoal(bo, roomId, { title: "Write it" });
  // The page is opened only now, with the file already buried, so it can't have picked the file up
  // as it was posted.
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Write it");
  await goal.getByTestId("button-add-saved").click();
  await page.getByTestId("add-tab-files").click();
  await expect(page.getByTestId("add-candidate")).toHaveText([/tides\.txt/]);
});

test("a goal keeps files and their earlier versions, and finds more to keep", async ({ chat, fault }) => {
  const { page, bo, roomId } = chat;
  const upload = async (name: string, text: string) =>
    bo.send(roomId, {
      msgtype: "m.file",
      body: name,
      info: { size: text.length, mimetype: "text/plain" },
      ...(await bo.upload(roomId, Buffer.from(text), "text/plain")),
    });
  const [draft, final] = [await upload("draft.txt", "First words"), await upload("final.txt", "Last words")];
  await upload("spare.txt", "Other words");
  const rootId = await startGoal(bo, roomId, { title: "Write it" });
  await reply(bo, roomId, rootId, saved(draft));
  // Takes the place of the draft, so the goal shows one item with one earlier version instead of
  // two items.
  await reply(bo, roomId, rootId, saved(final, { replaces: draft }));
  await reply(bo, roomId, rootId, { msgtype: "m.text", body: "Look at http://127.0.0.1:9/notes" });
  const goal = await openGoal(page, "Write it");
  const items = goal.getByTestId("saved-item");

  await expect(items).toHaveText([/final\.txt.*1 KB.*1 earlier/]);
  await items.getByTestId("button-saved-menu").click();
  await page.getByTestId("button-earlier-versions").click();
  await expect(goal.getByTestId("saved-earlier")).toHaveText([/draft\.txt/]);
  await goal
    .getByTestId("saved-earlier")
    .getByRole("button", { name: /draft\.txt/ })
    .click();
  await expect(page.getByTestId("file-viewer-body")).toContainText("First words");
  // As long as a finger holds the key.
  await page.keyboard.press("Escape", { delay: 100 });
  await expect(page.getByTestId("file-viewer-body")).toBeHidden();
  // Escape closes the viewer alone and mustn't reach the goal beneath it.
  await expect(goal).toBeVisible();

  await items.getByTestId("button-saved-menu").first().click();
  await page.getByTestId("button-remove-saved").click();
  // Removing the newest version brings the one before it back as the item.
  await expect(items).toHaveText([/draft\.txt/]);

  const sheet = page.getByTestId("add-to-goal-sheet");
  const candidates = sheet.getByTestId("add-candidate");
  await goal.getByTestId("button-add-saved").click();
  await expect(candidates).toHaveText([/in the goal's thread.*Look at/]);
  await candidates.click();
  await sheet.getByTestId("add-tab-files").click();
  // The latest upload comes first. The draft is missing because the goal holds it again, and the
  // final version is on offer because it was just removed.
  await expect(candidates).toHaveText([/spare\.txt/, /final\.txt/]);
  await candidates.first().click();
  await sheet.getByTestId("add-tab-search").click();
  await page.keyboard.type("ahoy");
  // The third choice, after the link and spare.txt. Choices made under one tab have to last while
  // another is open.
  await candidates.click();
  await expectAccessible(page);

  let sends = 0;
  // Of the three sends only the second is refused. The third still goes, so one is reported and
  // one stays selected.
  const mend = fault((request) => (isSend(request) && (sends += 1) === 2 ? { status: 403 } : undefined));
  await sheet.getByTestId("button-add-to-goal").click();
  await expect(sheet.getByRole("alert")).toContainText("1 didn't go.");
  await expect(sheet).toContainText("1 selected");
  mend();
  await sheet.getByRole("button", { name: "Add 1" }).click();
  await expect(sheet).toBeHidden();
  // Newest on top: the link and "Ahoy" went in the first round, spare.txt in the second. Four
  // items also show that nothing was added twice.
  await expect(items).toHaveText([/spare\.txt/, /Ahoy/, /Look at/, /draft\.txt/]);
});
