/*
 * Checks that a goal is started once and its keeper named once, although these are separate sends
 * and a failure can fall between them. Faults on sends and syncs create the failures, and reloads
 * or a second device give the app a chance to do the work twice. The counts are taken from the
 * room's events as a peer reads them, because the goals list could show one row for a doubled
 * event.
 */
import type { Page } from "@playwright/test";
import { GOAL_CONTENT_KEY, GOAL_KEEPER_CONTENT_KEY } from "../../src/model/goals/goalContent.ts";
import { expect } from "../harness/journey.ts";
import { isSend, test } from "../sending/chatOfTwo.ts";
import { reply, startGoal } from "./steps.ts";

async function openGoals(page: Page, roomId: string): Promise<void> {
  await page.getByTestId(`room-${roomId}`).click();
  await page.getByTestId("tab-goals").click();
}

test("a goal is handed to its keeper once, also across a reload", async ({ person, peer, room, fault }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await openGoals(page, roomId);
  let sends = 0;
  // The count goes up only for sends. The first, which carries the goal, passes; from the second
  // on they get a 503, so the goal stands without a keeper.
  const undo = fault((request) => (isSend(request) && (sends += 1) > 1 ? { status: 503 } : undefined));
  await page.getByTestId("button-new-goal").click();
  await page.getByTestId("input-goal-title").fill("Sail to Hull");
  await page.getByTestId("button-start-goal").click();
  // More than 2 sends means that handing over has failed at least twice, so the reload falls in
  // the middle of the trying.
  await expect.poll(() => sends).toBeGreaterThan(2);
  await page.reload();
  await expect(page.getByTestId("timeline-scroll")).toContainText("Sail to Hull");
  undo();

  // Events that name nobody give an empty list, which flatMap drops, so what remains is one entry
  // for each naming.
  const keepersNamed = async () =>
    (await bo.events(roomId)).flatMap(({ content }) => content[GOAL_KEEPER_CONTENT_KEY]?.user_id ?? []);
  await expect.poll(keepersNamed).toEqual([ann.userId]);
  // The page starts afresh with a goal that already has its keeper, and must not name one again.
  await page.reload();
  await openGoals(page, roomId);
  await expect(page.getByTestId("goal-row")).toContainText(`kept by ${ann.username}`);
  await expect(page.getByTestId("button-finish-goal")).toHaveCount(0);
  expect(await keepersNamed()).toEqual([ann.userId]);
});

test("the device that starts a goal hands it over, however near another one is", async ({
  person,
  anotherDevice,
  peer,
  room,
}) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  const { page: laptop } = await anotherDevice(ann);
  // Both devices belong to the same user and have the list open, so either could take it on itself
  // to hand the goal over.
  for (const device of [page, laptop]) await openGoals(device, roomId);
  // Each goal is a race between the two.
  const titles = ["Hull", "Sails", "Ropes", "Anchor"];
  for (const title of titles) {
    await page.getByTestId("button-new-goal").click();
    await page.getByTestId("input-goal-title").fill(title);
    await page.getByTestId("button-start-goal").click();
    // Waiting for the other device ends one race before the next goal begins.
    await expect(laptop.getByTestId("goal-row").filter({ hasText: title })).toContainText(`kept by ${ann.username}`);
  }
  // Four goals must give four namings. A fifth would mean that both devices had acted on the same
  // goal.
  const named = (await bo.events(roomId)).filter(({ content }) => content[GOAL_KEEPER_CONTENT_KEY]);
  expect(named).toHaveLength(titles.length);
});

test("a goal whose answer was lost is started once", async ({ person, peer, room, fault }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  await openGoals(page, roomId);
  await page.getByTestId("button-new-goal").click();
  await page.getByTestId("input-goal-title").fill("Sail to Hull");

  // The wave ends the sync that is under way, which would bring the goal.
  let syncsCut = 0;
  // The sum is at least 1 and so counts as true: it tallies the cut syncs without changing which
  // requests are dropped.
  const cut = fault(({ path }) => (path.includes("/sync?") && (syncsCut += 1) ? "drop" : undefined));
  await bo.say(roomId, "A wave");
  await expect.poll(() => syncsCut).toBeGreaterThan(0);
  let sends = 0;
  // The first send reaches the server and only its answer is lost, while the later ones don't get
  // there. The room then holds the goal, though the page has seen nothing but failures.
  const mend = fault((request) => (isSend(request) ? ((sends += 1) === 1 ? "lose" : "drop") : undefined));
  await page.getByTestId("button-start-goal").click();
  await expect(page.getByRole("alert").filter({ hasText: "couldn't be started" })).toBeVisible();
  cut();
  mend();
  // The sheet is still open with its title. Pressing again has to end at the goal that the room
  // already holds, and not add a second.
  await page.getByTestId("button-start-goal").click();
  await expect(page.getByTestId("new-goal-sheet")).toBeHidden();
  const goals = (await bo.events(roomId)).filter(({ content }) => content[GOAL_CONTENT_KEY]);
  expect(goals).toHaveLength(1);
});

test("one message that nobody can read doesn't hide a goal, and a deleted goal goes", async ({
  person,
  peer,
  room,
}) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const roomId = await room([ann, bo], { name: "Harbour" });
  // From another device of hers: to whoever started a goal it offers to finish what is missing.
  const annsPhone = await peer(ann);
  const rootId = await startGoal(annsPhone, roomId, { title: "Sail to Hull" });
  const setStatus = (status: string) =>
    reply(annsPhone, roomId, rootId, { body: "", "com.wyndlark.goal.status": { status } });
  await setStatus("dropped");
  // No device holds a key for this session, so the event stays unreadable. The relation is added
  // beside the sealed part, in clear, so it still counts as part of the goal's thread.
  const sealed = { algorithm: "m.megolm.v1.aes-sha2", ciphertext: "AwgAEnACgAkLmt6qF84IK", session_id: "none" };
  const relation = { "m.relates_to": { rel_type: "m.thread", event_id: rootId } };
  const unreadable = await bo.sendInClear(roomId, { ...sealed, ...relation }, "m.room.encrypted");

  await openGoals(ann.page, roomId);
  const goal = ann.page.getByTestId("goal-row");
  const finish = goal.getByTestId("button-finish-goal");
  await expect(goal).toContainText("Dropped");
  await expect(finish).toHaveCount(0);
  await setStatus("done");
  // A count of 0 would also hold on a page that hasn't caught up, so the new status is awaited
  // before the button is looked for.
  await expect(goal).toContainText("Done");
  await expect(finish).toHaveCount(0);
  // The button stays away as long as the unreadable event stands in the thread, and its deletion
  // alone brings it back.
  await bo.delete(roomId, unreadable);
  await expect(finish).toBeVisible();
  // Deleting the root takes the goal off the list, although its replies are still in the room.
  await annsPhone.delete(roomId, rootId);
  await expect(ann.page.getByTestId("goals-panel")).toContainText("No goals yet");
});
