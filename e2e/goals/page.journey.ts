/*
 * Takes a goal's page through the writing and changing of its Brief, description, notes and
 * keeper. Changes from elsewhere are sent as replies to the goal's root event, by a peer, an agent
 * or the user's second device, and the page has to take them in; what is written on the page is
 * checked on the other side or after a reload. Several tests turn on order: whether a save, its
 * answer or the sync that carries it comes first. Intercepts and held syncs set that order, so
 * their place among the steps matters.
 */
import { expectAccessible } from "../harness/accessible.ts";
import {
  buildGoalDescriptionContent,
  buildGoalNotesContent,
  buildGoalStatusContent,
} from "../../src/model/goals/buildGoalContent.ts";
import { callApi } from "../harness/accounts.ts";
import { test } from "../harness/agents.ts";
import { callDirectory } from "../harness/directory.ts";
import { holdSyncs } from "../harness/holdSyncs.ts";
import { expect } from "../harness/journey.ts";
import { isSend } from "../sending/chatOfTwo.ts";
import { openGoal, permalink, reply, saved, startGoal, writeBrief } from "./steps.ts";

test("an agent keeps the Brief, and only those with the right change the goal", async ({
  person,
  peer,
  room,
  agent,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), person("bo")]);
  // The agent belongs to ann, and the peer made from her is a second device of the same user.
  const [scout, annsPhone] = await Promise.all([agent(ann, "Scout"), peer(ann)]);
  const roomId = await room([ann, bo, scout], { name: "Harbour" });
  // Her phone starts the goal but names the agent as keeper, so starting it and writing its Brief
  // are in different hands.
  const rootId = await startGoal(annsPhone, roomId, { title: "Ship it", keeper: scout.userId });
  for (const { page } of [ann, bo]) await page.getByTestId(`room-${roomId}`).click();
  const [anns, bos] = [await openGoal(ann.page, "Ship it"), await openGoal(bo.page, "Ship it")];

  await expect(bos.getByTestId("goal-brief")).toHaveText("No Brief yet. Scout writes it.");
  await writeBrief(scout, roomId, rootId, "Half of it is **done**");
  // The weight shows that the asterisks were rendered as Markdown and not printed.
  await expect(bos.getByTestId("goal-brief").getByText("done", { exact: true })).toHaveCSS("font-weight", "600");
  // Bo neither started the goal nor owns the agent. The Brief has shown by now, so the buttons
  // aren't absent merely because the page is still loading.
  await expect(bos.getByTestId("button-edit-description")).toBeHidden();
  await expect(bos.getByTestId("button-change-keeper")).toBeHidden();

  await anns.getByTestId("button-edit-description").click();
  const description = anns.getByTestId("input-description");
  // This is one character over the limit of 2,000, and the counter has to show the excess and not
  // cut the text.
  await description.fill("x".repeat(2001));
  await expect(anns.getByTestId("button-save-description")).toBeDisabled();
  await expect(anns).toContainText("2,001 / 2,000");
  await description.fill("Without a *single* lost order");
  await anns.getByTestId("button-save-description").click();
  await expect(bos.getByTestId("goal-description")).toContainText("Without a single lost order");
  await expectAccessible(bo.page);
  // Who changes their mind twice says the same again.
  for (const text of ["In spring", "Without a *single* lost order"]) {
    await anns.getByTestId("button-edit-description").click();
    await description.fill(text);
    await anns.getByTestId("button-save-description").click();
    // The page shows the rendered text, in which the asterisks are gone.
    await expect(bos.getByTestId("goal-description")).toContainText(text.replaceAll("*", ""));
  }

  await anns.getByTestId("button-change-keeper").click();
  // The list of one allows a single choice, so neither ann nor bo is offered. Its text is the
  // initials, the name and the hint, read without spaces between them.
  await expect(anns.getByTestId("keeper-choice")).toHaveText(["SCScoutkeeps it now"]);
  await anns.getByTestId("keeper-choice").click();
  // Choosing the same keeper again still counts as a change, and the Brief's place speaks of a new
  // keeper.
  await expect(bos.getByTestId("goal-brief")).toContainText("until the new keeper writes one");
  await expect(anns.getByTestId("keeper-choice")).toBeHidden();
});

test("notes name messages by chips, and lose nothing on the way through the editor", async ({ person, peer, room }) => {
  // Reading and writing the clipboard from the page needs these permissions in the browser.
  const [ann, bo] = await Promise.all([
    person("ann", { permissions: ["clipboard-read", "clipboard-write"] }),
    peer("bo"),
  ]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  // The chip for the first message is to read "The plan": its first line only, without the
  // asterisks.
  const [plan, other] = [await bo.say(roomId, "The **plan**\nin full"), await bo.say(roomId, "Something else")];
  const rootId = await startGoal(bo, roomId, { title: "Ship it", description: "Needs\n- **tests**\n- words" });
  for (const id of [plan, other]) await reply(bo, roomId, rootId, saved(id));
  await page.getByTestId(`room-${roomId}`).click();
  await expect(page.getByText("Needs • tests • words")).toBeVisible();
  const goal = await openGoal(page, "Ship it");
  const box = goal.getByTestId("input-notes");
  const chips = box.getByTestId("note-ref");
  const clipboard = () => page.evaluate(() => navigator.clipboard.readText());
  const paste = async (text: string) => {
    await page.evaluate((words) => navigator.clipboard.writeText(words), text);
    await page.keyboard.press("ControlOrMeta+v");
  };

  // An open editor takes the citation where the caret is.
  await goal.getByTestId("button-edit-notes").click();
  // Nothing is clicked before typing, so opening the editor has to put the caret into it.
  await page.keyboard.type("Start");
  await page.keyboard.press("Enter");
  await page.keyboard.type("see");
  // The last entry gives "The plan", which was saved first, so the list runs from the newest to
  // the oldest.
  await goal.getByTestId("button-saved-menu").last().click();
  await page.getByTestId("button-cite").click();
  await expect(chips).toHaveText(["The plan"]);
  await expect(box).toBeFocused();
  await page.keyboard.type("and ");

  // A pasted link is a chip; one Backspace takes it away, and the browser's undo brings it back.
  await paste(permalink(roomId, other));
  await expect(chips).toHaveText(["The plan", "Something else"]);
  await page.keyboard.press("Backspace");
  await expect(chips).toHaveText(["The plan"]);
  await page.keyboard.press("ControlOrMeta+z");
  await expect(chips).toHaveText(["The plan", "Something else"]);
  await page.keyboard.press("End");
  await page.keyboard.type("now");
  // Written out, a chip is its link. The spaces after "see", before "and" and before "now" weren't
  // typed; they came with the chips.
  const written = `Start\nsee ${permalink(roomId, plan)} and ${permalink(roomId, other)} now`;

  await page.keyboard.press("ControlOrMeta+a");
  await page.keyboard.press("ControlOrMeta+c");
  expect(await clipboard()).toBe(written);
  // Cutting and pasting the same text has to turn both links into chips again.
  await page.keyboard.press("ControlOrMeta+x");
  await expect(box).toHaveText("");
  await paste(written);
  await expect(chips).toHaveCount(2);

  await goal.getByTestId("button-save-notes").click();
  // The peer waits for the notes by their content key and then finds in the body the same text
  // that the clipboard held.
  const sent = await bo.waitFor(roomId, ({ content }) => "com.wyndlark.goal.notes" in content);
  expect(sent.content.body).toBe(written);

  // The chips follow their messages, also in the editor.
  const notes = goal.getByTestId("my-notes");
  await expect(notes.getByTestId("note-ref")).toHaveText(["The plan", "Something else"]);
  await goal.getByTestId("button-edit-notes").click();
  // One cited message is edited and the other deleted while the editor is open, so its chips have
  // to change under the caret.
  await bo.edit(roomId, plan, "The new plan");
  await bo.delete(roomId, other);
  await expect(chips).toHaveText(["The new plan", "Deleted message"]);
  await page.keyboard.press("ControlOrMeta+a");
  await page.keyboard.press("ControlOrMeta+c");
  // Only the labels have changed. The text behind them still names the same two messages, even the
  // deleted one.
  expect(await clipboard()).toBe(written);
  await goal.getByRole("button", { name: "Cancel" }).click();
  await expect(notes.getByTestId("note-ref")).toHaveText(["The new plan", "Deleted message"]);

  // A chip also leads back: the goal gives way to the chat, which scrolls to the message.
  await notes.getByTestId("note-ref").first().click();
  await expect(goal).toBeHidden();
  await expect(page.getByTestId("message-bubble").filter({ hasText: "The new plan" })).toBeInViewport();
});

test("what is written outlives the page, and a save that failed never undoes a newer one", async ({
  person,
  peer,
  room,
  front,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const annsPhone = await peer(ann);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const rootId = await startGoal(annsPhone, roomId, { title: "Ship it" });
  await reply(bo, roomId, rootId, saved(await bo.say(roomId, "The plan")));
  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Ship it");
  const notes = goal.getByTestId("input-notes");

  await goal.getByTestId("button-edit-notes").click();
  await page.keyboard.type("First thoughts");
  // The notes are still open and unsaved, so two drafts are kept side by side.
  await goal.getByTestId("button-edit-description").click();
  await page.keyboard.type("In spring");
  // Showing the saved message closes the goal's page. The drafts therefore have to survive both
  // that and the reload after it.
  await goal.getByTestId("button-saved-menu").click();
  await page.getByTestId("button-saved-in-chat").click();
  await expect(goal).toBeHidden();
  await page.reload();
  await openGoal(page, "Ship it");
  await expect(goal.getByTestId("input-description")).toHaveValue("In spring");
  await expect(notes).toHaveText("First thoughts");
  // An editor that opens again by itself must not take the focus.
  await expect(notes).not.toBeFocused();

  const mend = front.intercept(({ path }) => (path.includes("/send/") ? { status: 503 } : undefined));
  await goal.getByTestId("button-save-notes").click();
  await expect(goal).toContainText("Your notes didn't save.");
  // The first text has failed by now and could still be waiting to be sent when the second one is
  // saved.
  await notes.fill("Second thoughts");
  mend();
  await goal.getByTestId("button-save-notes").click();
  await expect(goal.getByTestId("my-notes")).toHaveText("Second thoughts");
  // The chat sends what had failed before anything new.
  await page.evaluate(() => dispatchEvent(new Event("online")));
  await page.getByTestId("button-goal-messages").click();
  // The goal's messages open beside the chat, so there are two fields from here on.
  await expect(page.getByTestId("input-message")).toHaveCount(2);
  await page.getByTestId("input-message").last().fill("Afterwards");
  await page.getByTestId("input-message").last().press("Enter");
  // Once this later message has arrived, anything queued before it would have come too. Only then
  // does the absence of the first text prove something.
  await bo.waitFor(roomId, "Afterwards");
  expect(await bo.texts(roomId)).not.toContain("First thoughts");

  // The description was only a draft, so dropping it leaves the goal without one.
  await goal.getByRole("button", { name: "Cancel" }).click();
  await expect(goal.getByTestId("goal-description")).toContainText("No description yet.");
  await goal.getByTestId("button-edit-notes").click();
  // These words are typed into notes that already hold the second text, so the last check looks
  // for them and not for the whole value.
  await page.keyboard.type("Third and ");
  await annsPhone.delete(roomId, rootId);
  await expect(page.locator(".goal-loading")).toHaveText("This message was deleted.");
  // The goal is gone, but its unsaved notes stay in a field from which they can still be copied.
  await expect(page.getByTestId("unsaved-notes")).toHaveValue(/Third and/);
});

test("an unfinished text replaces nothing that was saved elsewhere before it is seen", async ({
  person,
  peer,
  room,
}) => {
  const ann = await person("ann");
  const annsPhone = await peer(ann);
  const { page } = ann;
  const roomId = await room([ann, await peer("bo")], { name: "Harbour" });
  const rootId = await startGoal(annsPhone, roomId, { title: "Ship it", description: "In spring" });
  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Ship it");
  await goal.getByTestId("button-edit-notes").click();
  await page.keyboard.type("First thoughts");
  await goal.getByTestId("button-edit-description").click();
  // The editor starts with the saved text, so the draft becomes "In spring, or later".
  await page.keyboard.type(", or later");
  // Leaving the app altogether makes sure that the two replies aren't seen while the drafts are
  // open.
  await page.goto("about:blank");
  await reply(annsPhone, roomId, rootId, buildGoalNotesContent("Said on the phone"));
  await reply(annsPhone, roomId, rootId, buildGoalDescriptionContent("In summer"));

  await page.goto("/chats");
  await page.getByTestId(`room-${roomId}`).click();
  await openGoal(page, "Ship it");
  // The description stands above the notes on the page, so its notice is the first of the two.
  const [ofDescription, ofNotes] = [0, 1].map((place) => goal.getByTestId("saved-meanwhile").nth(place));
  await expect(ofDescription!).toContainText("In summer");
  await expect(ofNotes!).toContainText("Said on the phone");
  // Saving stays barred until the user has decided between the two texts.
  await expect(goal.getByTestId("button-save-notes")).toBeDisabled();
  // The two answers are tried on different texts: one keeps the draft and opens the way to saving,
  // the other gives the draft up for the saved text.
  await ofNotes!.getByRole("button", { name: "Keep mine" }).click();
  await ofDescription!.getByRole("button", { name: "Use this text" }).click();
  await expect(goal.getByTestId("goal-description")).toContainText("In summer");

  // What comes while the user is writing is the same case.
  await goal.getByTestId("input-notes").press("End");
  await page.keyboard.type(" and more");
  await reply(annsPhone, roomId, rootId, buildGoalNotesContent("Said again"));
  // Both earlier notices have been answered, so this locator, which takes in the whole goal, finds
  // just the new one.
  await expect(goal.getByTestId("saved-meanwhile")).toContainText("Said again");
  await goal.getByRole("button", { name: "Keep mine" }).click();
  await goal.getByTestId("button-save-notes").click();
  // The draft wins over both texts from the phone, since each was shown and declined before the
  // save.
  await expect(goal.getByTestId("my-notes")).toHaveText("First thoughts and more");
});

test("what was saved is there at once, however late the sync brings it", async ({ person, peer, room, front }) => {
  const ann = await person("ann");
  const [bo, annsPhone] = await Promise.all([peer("bo"), peer(ann)]);
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await startGoal(annsPhone, roomId, { title: "Ship it" });
  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Ship it");

  // Until the release no sync comes in, so what the page shows of a save it must know from the
  // save itself.
  const release = await holdSyncs(page, () => bo.say(roomId, "Anyone?"));
  await goal.getByTestId("button-edit-notes").click();
  await page.keyboard.type("First thoughts");
  await goal.getByTestId("button-save-notes").click();
  await expect(goal.getByTestId("my-notes")).toHaveText("First thoughts");
  // Opening the editor again has to start from the words just saved, not from the empty notes that
  // the last sync left.
  await goal.getByTestId("button-edit-notes").click();
  await expect(goal.getByTestId("input-notes")).toHaveText("First thoughts");
  await goal.getByRole("button", { name: "Cancel" }).click();
  await goal.getByTestId("button-edit-description").click();
  await page.keyboard.type("In spring");
  await goal.getByTestId("button-save-description").click();
  await expect(goal.getByTestId("goal-description")).toContainText("In spring");

  // Of these, only the answer is lost.
  let sends = 0;
  // The first send is stored although its answer is lost, and the repeats are dropped. The page
  // calls it a failure while the server has the text.
  const mend = front.intercept((request) => (isSend(request) ? ((sends += 1) === 1 ? "lose" : "drop") : undefined));
  await goal.getByTestId("button-edit-notes").click();
  await goal.getByTestId("input-notes").fill("Second thoughts");
  await goal.getByTestId("button-save-notes").click();
  await expect(goal.getByRole("alert")).toHaveText(/Your notes didn't save/);
  mend();
  // The same words are saved again, now with an answer, and the notice of failure must give way to
  // them.
  await goal.getByTestId("button-save-notes").click();
  await expect(goal.getByTestId("my-notes")).toHaveText("Second thoughts");
  release();
  await bo.say(roomId, "Nobody");
  await page.getByTestId("button-goal-messages").click();
  // The late syncs bring the first notes along with the second ones, and the page must not fall
  // back to the older text.
  await expect(goal.getByTestId("my-notes")).toHaveText("Second thoughts");
});

test("those who have long been silent are named, and can keep the Brief", async ({
  person,
  anotherDevice,
  peer,
  room,
  agent,
  homeserver,
}) => {
  const [ann, bo, cy] = await Promise.all([person("ann"), peer("bo"), peer("cy")]);
  await callApi(homeserver.url, `/profile/${encodeURIComponent(cy.userId)}/displayname`, {
    method: "PUT",
    token: cy.accessToken,
    body: { displayname: "Cyrus" },
  });
  const scout = await agent(ann, "Scout");
  const roomId = await room([ann, bo, cy, scout], { name: "Harbour" });
  const rootId = await startGoal(await peer(ann), roomId, { title: "Ship it" });
  // The notes carry their key but no details inside, and still have to appear under cy's name.
  await reply(cy, roomId, rootId, { msgtype: "m.notice", body: "Mine", "com.wyndlark.goal.notes": {} });
  // These lines push cy's only message far back, out of the latest ones in the room.
  for (let line = 0; line < 25; line += 1) await bo.say(roomId, `Line ${line}`);

  // The device signs in only now, so it has seen neither cy's message nor the name as they came,
  // and has to fetch both.
  const { page } = await anotherDevice(ann);
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByRole("tab", { name: "Goals" }).click();
  await page.getByTestId("goal-row").getByRole("button").first().click();
  await expect(page.getByTestId("goal-notes")).toContainText("Cyrus's notes");
  await page.getByTestId("button-change-keeper").click();
  // The agent has sent nothing in this room and still has to be offered.
  await expect(page.getByTestId("keeper-choice")).toHaveText(/Scout/);
});

test("a goal that a deleted agent has started stays its owner's", async ({
  account,
  person,
  peer,
  room,
  agent,
  front,
}) => {
  const [scout, phone] = await Promise.all([agent(account, "Scout"), peer(account)]);
  const roomId = await room([account, scout], { name: "Harbour", encrypted: false });
  const rootId = await startGoal(scout, roomId, { title: "Ship it", keeper: scout.userId });
  // The owner's phone sets the status while the agent still exists, so its right to do so can be
  // told at that time.
  await reply(phone, roomId, rootId, buildGoalStatusContent("done"));
  await callDirectory(front.origin, "delete", { user_id: scout.userId }, account);

  // This device has never heard of the agent.
  const { page } = await person(account);
  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Ship it");
  // The status is a button, so the owner can still change it, and "Done" shows that the earlier
  // change still counts.
  await expect(goal.getByTestId("button-goal-status")).toHaveText("Done");
  await goal.getByTestId("button-change-keeper").click();
  // The click needs a single match, so only one choice may be left, and it turns out to be the
  // owner.
  await goal.getByTestId("keeper-choice").click();
  await expect(goal).toContainText(`kept by ${account.username}`);
});
