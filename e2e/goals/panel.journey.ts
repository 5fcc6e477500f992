/*
 * Plays out the life of a goal in a chat's goals tab: started, given a status, read from the
 * device, finished, and listed for a folder. A test makes people and a room, then either types the
 * goal into the sheet or sends it straight into the room with startGoal, and reads the result off
 * the goal's row. Faults come from front.intercept, whose return value takes the fault away again
 * and has to be called before the step that is meant to succeed. What may have gone out twice, or
 * not at all, is checked in the room's texts too, since the page alone wouldn't show it.
 */
import type { Page } from "@playwright/test";
import { buildGoalNotesContent, buildGoalStatusContent } from "../../src/model/goals/buildGoalContent.ts";
import { expectAccessible } from "../harness/accessible.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { isSend } from "../sending/chatOfTwo.ts";
import { reply, startGoal, writeBrief } from "./steps.ts";

/** What was read is on the device a second later. */
const SAVED_MS = 2000;

/**
 * Matches any part of the row's text, so titles in one room mustn't contain each other. The row is
 * looked up anew at each use, which lets the same call work after a reload.
 */
const goalRow = (page: Page, title: string) => page.getByTestId("goal-row").filter({ hasText: title });

test("a goal is started with its keeper, and only its decider says where it stands", async ({
  person,
  room,
  agent,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const [scout, heron] = [await agent(ann, "Scout"), await agent(ann, "Heron")];
  const roomId = await room([ann, bo, scout, heron], { name: "Harbour" });
  // Scout was made first but Heron has spoken, so the preselected keeper expected below can't
  // simply be the first agent made.
  await heron.say(roomId, "I am here");
  const [anns, bos] = [ann.page, bo.page];
  for (const page of [anns, bos]) {
    await page.getByTestId(`room-${roomId}`).click();
    await page.getByTestId("tab-goals").click();
    await expect(page.getByTestId("goals-panel")).toContainText("No goals yet.");
  }

  await anns.getByTestId("button-new-goal").click();
  const start = anns.getByTestId("button-start-goal");
  const keeper = anns.getByTestId("select-goal-keeper");
  await expect(keeper).toHaveValue(heron.userId);
  // Blanks alone don't count as a title.
  await anns.getByTestId("input-goal-title").fill("  ");
  await expect(start).toBeDisabled();
  await anns.getByTestId("input-goal-title").fill("Sail to Hull");
  // The title is valid by now, so it's the 2001 characters of the description that keep the button
  // disabled.
  await anns.getByTestId("input-goal-description").fill("x".repeat(2001));
  await expect(start).toBeDisabled();
  await anns.getByTestId("input-goal-description").fill("Before the storm");
  // A message of another agent takes nothing away that was typed.
  await scout.say(roomId, "So am I");
  // Without this wait the keeper could be checked before the message had a chance to change it.
  // Attached is enough, as the open sheet may cover the chat.
  await expect(anns.getByTestId("message-bubble").filter({ hasText: "So am I" })).toBeAttached();
  await expect(keeper).toHaveValue(heron.userId);
  await expectAccessible(anns);
  await start.click();
  // Bo's page was opened before the goal existed and isn't reloaded, so the row has to arrive
  // live.
  await expect(goalRow(bos, "Sail to Hull")).toContainText("0 saved · kept by Heron");
  await expect(goalRow(bos, "Sail to Hull")).toContainText("Before the storm");
  await expectAccessible(bos);

  await goalRow(bos, "Sail to Hull").click();
  // A hidden check also passes for a button that isn't there yet. The page has to be open first
  // for the next line to mean that Bo, who didn't start the goal, gets no status button.
  await expect(bos.getByTestId("goal-page")).toBeVisible();
  await expect(bos.getByTestId("button-goal-status")).toBeHidden();
  await bos.getByTestId("button-goal-back").click();

  await goalRow(anns, "Sail to Hull").click();
  await expect(anns.getByTestId("button-goal-status")).toHaveAccessibleName("In progress");
  await anns.getByTestId("button-goal-status").click();
  const save = anns.getByTestId("button-save-goal-status");
  // Nothing has been picked yet, so there is nothing to save.
  await expect(save).toBeDisabled();
  await anns.getByTestId("option-goal-status-done").click();
  // Only sends fail. For other requests the handler returns undefined, which lets them through.
  const mend = front.intercept((request) => (isSend(request) ? { status: 503 } : undefined));
  await save.click();
  await expect(anns.getByRole("alert")).toHaveText("The change couldn't be sent. Try again.");
  mend();
  // The failed try leaves the sheet open with Done still picked, so saving again needs no new
  // choice.
  await save.click();
  await expect(anns.getByTestId("goal-status-sheet")).toBeHidden();
  await expect(goalRow(bos, "Sail to Hull").getByTestId("goal-status")).toHaveText("Done");
  // Said after the change, so the count is taken with a later message already in the room. Save
  // was clicked twice, yet one "Set Done" is expected.
  await scout.say(roomId, "The end");
  expect((await scout.texts(roomId)).filter((text) => text === "Set Done")).toHaveLength(1);
});

test("goals are there before the server says anything, and then as they have become meanwhile", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  // A second device of the same account. What it writes counts as Ann's own, which is how her
  // notes can change behind the page's back.
  const annsPhone = await peer(ann);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const rootId = await startGoal(bo, roomId, { title: "Sail to Hull", keeper: bo.userId });
  // The ids of the brief and of the status are kept because one is edited and the other deleted
  // while the page is away.
  const briefId = await writeBrief(bo, roomId, rootId, "Half way");
  const doneId = await reply(bo, roomId, rootId, buildGoalStatusContent("done"));
  const openGoals = async () => {
    await page.getByTestId(`room-${roomId}`).click();
    await page.getByTestId("tab-goals").click();
  };
  await openGoals();
  await expect(goalRow(page, "Sail to Hull")).toContainText("Half way");
  // Leaving sooner could lose what wasn't written yet, and the rows expected before any answer
  // would have nothing to come from.
  await page.waitForTimeout(SAVED_MS);
  await page.goto("about:blank");
  // Three things change while no page is open to see them: the brief becomes "In sight", the
  // status Done is taken back, and the phone adds notes. Each is looked for again further down.
  await bo.edit(roomId, briefId, { msgtype: "m.notice", body: "In sight", "com.wyndlark.goal.brief": {} });
  await bo.delete(roomId, doneId);
  await reply(annsPhone, roomId, rootId, buildGoalNotesContent("Said on the phone"));
  // Enough that the sync leaves all of it out.
  for (let line = 0; line < 30; line += 1) await bo.say(roomId, `Line ${line}`);

  const answered = Promise.withResolvers<undefined>();
  // Holds every request for relations, threads or a single event until the promise is resolved,
  // while the rest of the traffic passes. The word boundary matters: a path ending in "/events"
  // isn't held, since an "s" follows "event".
  const undo = front.intercept(({ path }) =>
    /\/(relations|threads|event)\b/.test(path) ? answered.promise : undefined,
  );
  await page.goto("/chats");
  await openGoals();
  // Both values are out of date on the server by now, so they can only come from what the device
  // had kept.
  await expect(goalRow(page, "Sail to Hull")).toContainText("Half way");
  await expect(goalRow(page, "Sail to Hull").getByTestId("goal-status")).toHaveText("Done");

  // What is saved before that replaces nothing unseen.
  await goalRow(page, "Sail to Hull").click();
  await page.getByTestId("button-edit-notes").click();
  await page.keyboard.type("Said here");
  await page.getByTestId("button-save-notes").click();
  // Resolving frees the requests that are already waiting, and undo stops new ones from being
  // caught. It has to come after the save above, which must happen while the phone's notes are
  // still unknown here.
  answered.resolve(undefined);
  undo();
  await expect(page.getByTestId("saved-meanwhile")).toContainText("Said on the phone");
  // Keeping one's own notes only settles the question. They still have to be saved once more.
  await page.getByRole("button", { name: "Keep mine" }).click();
  await page.getByTestId("button-save-notes").click();
  await expect(page.getByTestId("my-notes")).toHaveText("Said here");
  await page.getByTestId("button-goal-back").click();
  // With the answers in, the row gives up the saved state: the new brief shows, and with Done
  // deleted the status falls back to "In progress".
  await expect(goalRow(page, "Sail to Hull")).toContainText("In sight");
  await expect(goalRow(page, "Sail to Hull").getByTestId("goal-status")).toHaveText("In progress");
});

test("what is typed for a new goal outlives its sheet, until it's discarded", async ({ person, room }) => {
  const ann = await person("ann");
  const { page } = ann;
  const roomId = await room([ann, await person("bo")], { name: "Harbour" });
  const title = page.getByTestId("input-goal-title");
  const question = page.getByTestId("dialog-discard-form");
  async function openSheet(): Promise<void> {
    await page.getByTestId("tab-goals").click();
    await page.getByTestId("button-new-goal").click();
  }
  await page.getByTestId(`room-${roomId}`).click();
  await openSheet();
  // Nothing was typed, so the sheet closes at once.
  await page.keyboard.press("Escape");
  await expect(title).toBeHidden();

  await openSheet();
  await title.fill("Sail to Hull");
  await page.keyboard.press("Escape");
  await question.getByRole("button", { name: "Keep editing" }).click();
  await expect(question).toBeHidden();
  // The browser's back closes the sheet without discarding: the title typed before is expected
  // again even after a reload.
  await page.goBack();
  await expect(title).toBeHidden();
  await page.reload();
  await page.goForward();
  await openSheet();
  await expect(title).toHaveValue("Sail to Hull");
  // Beside the sheet.
  await page.mouse.click(5, 5);
  await question.getByRole("button", { name: "Keep editing" }).click();
  // Whoever keeps editing can type on at once, without clicking into the field again.
  await expect(title).toBeFocused();
  await page.mouse.click(5, 5);
  await page.getByTestId("button-discard-form").click();
  await expect(title).toBeHidden();
  // Opened once more because a closed sheet proves little: the draft itself must be gone, or the
  // title would come back as it did above.
  await openSheet();
  await expect(title).toHaveValue("");
});

test("a change that was given up doesn't go out when the line is back", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  // Started from Ann's own account, so that her page is the one offered the status button, though
  // Bo keeps the goal.
  await startGoal(await peer(ann), roomId, { title: "Sail to Hull", keeper: bo.userId });
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("tab-goals").click();
  await goalRow(page, "Sail to Hull").click();
  await page.getByTestId("button-goal-status").click();
  await page.getByTestId("option-goal-status-done").click();
  // The line goes only after the choice is made, so the save is the step that fails.
  await page.context().setOffline(true);
  await page.getByTestId("button-save-goal-status").click();
  // Sharing the keys alone is tried for longer than anybody waits.
  await expect(page.getByRole("alert")).toHaveText("The change couldn't be sent. Try again.", { timeout: 15_000 });
  // Cancelling has to drop the unsent change as well as close the sheet, or it would go out as
  // soon as the line is back.
  await page.getByTestId("goal-status-sheet").getByRole("button", { name: "Cancel" }).click();
  await page.context().setOffline(false);
  await page.getByTestId("button-goal-messages").click();
  // Waits for the thread to be filled, because a count of zero would also hold for an empty one.
  await expect(page.getByTestId("thread-scroll")).toContainText("Sail to Hull");
  await expect(page.getByTestId("goal-change").filter({ hasText: "Done" })).toHaveCount(0);
  await page.getByTestId("input-message").last().fill("Afterwards");
  await page.getByTestId("input-message").last().press("Enter");
  // Serves as a mark: once Bo has a message sent later, the missing "Set Done" is more than a
  // change still on its way.
  await bo.waitFor(roomId, "Afterwards");
  expect(await bo.texts(roomId)).not.toContain("Set Done");
});

test("a goal without a keeper is finished by those whose word counts", async ({ person, peer, room }) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  const annsPhone = await peer(ann);
  const roomId = await room([ann, bo], { name: "Harbour" });
  // No keeper is given, which is what leaves the goal "Not finished" for both of them.
  await startGoal(annsPhone, roomId, { title: "Sail to Hull" });
  for (const { page } of [ann, bo]) {
    await page.getByTestId(`room-${roomId}`).click();
    await page.getByTestId("tab-goals").click();
    await expect(goalRow(page, "Sail to Hull")).toContainText("Not finished");
  }
  // The loop has already waited for Bo's row, so the button is missing from a goal he does see.
  await expect(bo.page.getByTestId("button-finish-goal")).toBeHidden();
  await ann.page.getByTestId("button-finish-goal").click();
  await expect(goalRow(bo.page, "Sail to Hull")).not.toContainText("Not finished");
  // No keeper was picked on the way: finishing the goal makes Ann, who clicked, its keeper.
  await expect(goalRow(bo.page, "Sail to Hull")).toContainText("kept by ann");
});

test("a folder shows the goals of its chats", async ({ person, peer, room }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const [harbour, choir] = [await room([bo, ann], { name: "Harbour" }), await room([bo, ann], { name: "Choir" })];
  await startGoal(bo, harbour, { title: "Sail to Hull", keeper: bo.userId });
  await startGoal(bo, choir, { title: "Learn the mass", keeper: bo.userId });
  await page.getByTestId("chat-list").waitFor();
  // The first chat, at place 0, creates the folder and gets into it that way, with no box ticked.
  // The second finds "Spring" there and only ticks it. Both goals counted below depend on this.
  for (const [place, roomId] of [harbour, choir].entries()) {
    await page.getByTestId(`room-${roomId}`).click({ button: "right" });
    await page.getByTestId("button-chat-folders").click();
    if (place === 0) {
      await page.getByTestId("button-chat-new-folder").click();
      await page.getByTestId("input-folder-name").fill("Spring");
      await page.keyboard.press("Enter");
    } else {
      await page.getByRole("checkbox", { name: "Spring" }).check();
    }
    await page.getByRole("button", { name: "Done" }).click();
  }

  await page.getByTestId("folder-chip").click();
  await expect(page.getByTestId("folder-goals-row")).toContainText("Goals from its chats");
  await page.getByTestId("folder-goals-row").click();
  await expect(page.getByTestId("folder-goal-row")).toHaveCount(2);
  // Before the list was opened the same row carried a general line. The numbers are expected once
  // both goals are listed.
  await expect(page.getByTestId("folder-goals-row")).toContainText("2 goals, 2 in progress");
  await expectAccessible(page);
  await page.getByTestId("folder-goal-row").filter({ hasText: "Learn the mass" }).click();
  // The goal opens from the folder on its own, without the chat it belongs to.
  await expect(page.getByTestId("chat-title")).toBeHidden();
  await expect(page.getByTestId("goal-title")).toHaveText("Learn the mass");

  // Back to the folder's goals, so that the folder is deleted while that very page is open. The
  // page must close and the address return to the plain chat list, with nothing after it.
  await page.goBack();
  await page.getByTestId("button-folder-menu").click();
  await page.getByTestId("button-delete-folder").click();
  await page.getByTestId("button-confirm-delete-folder").click();
  await expect(page.getByTestId("folder-goals-page")).toBeHidden();
  await expect(page).toHaveURL(/\/chats$/);
});

test("on a phone a goal comes out from under its messages, and the back button retraces the way", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = [await person("ann", { bridge: "android" }), await peer("bo")];
  const { page, bridge } = ann;
  // Stands for the phone's own back button, which reaches the app as an event over the bridge and
  // not as a step in the browser's history.
  const back = () => bridge.emit("App.backButton", { canGoBack: true });
  const roomId = await room([ann, bo], { name: "Harbour" });
  const rootId = await startGoal(bo, roomId, { title: "Sail to Hull", keeper: bo.userId });
  await writeBrief(bo, roomId, rootId, "Half way");
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("tab-goals").tap();
  await expect(goalRow(page, "Sail to Hull")).toContainText("Half way");
  await goalRow(page, "Sail to Hull").getByRole("button").tap();
  await page.getByTestId("button-goal-messages").tap();
  await expect(page.getByTestId("goal-page")).toBeHidden();
  await page.getByTestId("button-goal-brief-line").tap();
  await expect(page.getByTestId("goal-page")).toBeVisible();
  // The way was goals, goal, messages, goal. One step back leads to the goals and not to the
  // messages, so coming out from under them adds no step of its own. The next one leads to the
  // chat.
  await back();
  await expect(goalRow(page, "Sail to Hull")).toBeVisible();
  await back();
  await expect(page.getByTestId("tab-chat")).toHaveAttribute("aria-selected", "true");
});
