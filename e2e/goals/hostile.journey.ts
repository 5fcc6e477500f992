/*
 * Feeds a goal a list of hostile changes and then pastes a hostile link into its notes, to see
 * that the page neither breaks nor runs any of it. Page errors and requests to a tracker gather in
 * one list from the start, and the same check is repeated after each stage. A second, ordinary
 * goal shows that the harm doesn't spread.
 */
import { buildGoalKeeperContent } from "../../src/model/goals/buildGoalContent.ts";
import { HOSTILE_GOAL_CHANGES } from "../bubble/hostileEvents.ts";
import { expect, test } from "../harness/journey.ts";
import { openGoal, permalink, reply, startGoal } from "./steps.ts";

test("no change of a goal breaks its page, its thread or another goal", async ({ person, peer, room }) => {
  const [ann, mal] = await Promise.all([
    person("ann", { permissions: ["clipboard-read", "clipboard-write"] }),
    peer("mal"),
  ]);
  const { page } = ann;
  const roomId = await room([ann, mal], { name: "Harbour" });
  // This is not emptied between the checks, so each one covers all that has happened since the
  // start.
  const harm: string[] = [];
  page.on("pageerror", (error) => harm.push(String(error.stack)));
  page.on("request", (request) => /tracker/.test(request.url()) && harm.push(request.url()));
  const expectUnharmed = async () => {
    // The planted handlers set this property on window, so its mere presence means that one has
    // run.
    const ran = await page.evaluate(() => "broken" in window);
    expect({ harm, ran }).toEqual({ harm: [], ran: false });
    await expect(page.getByTestId("broken-row")).toHaveCount(0);
  };

  const rootId = await startGoal(mal, roomId, { title: "Bad goal", keeper: mal.userId });
  for (const content of HOSTILE_GOAL_CHANGES) await reply(mal, roomId, rootId, content);
  // A well-formed change comes last. Its line at the end of the thread shows that the page got
  // past all those before it.
  await reply(mal, roomId, rootId, buildGoalKeeperContent(mal.userId, "The end"));
  await startGoal(mal, roomId, { title: "Good goal" });

  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Bad goal");
  await expect(goal.getByTestId("others-notes")).toBeVisible();
  await expect(goal.getByTestId("saved-item").first()).toContainText("can't be shown");
  await page.getByTestId("button-goal-messages").click();
  await expect(page.getByTestId("goal-change").last()).toContainText("keeper of the Brief");
  await expectUnharmed();
  // A difference of 0 means that no content sticks out sideways, however long its words are.
  expect(await page.getByTestId("thread-scroll").evaluate((box) => box.scrollWidth - box.clientWidth)).toBe(0);
  expect(await goal.evaluate((box) => box.scrollWidth - box.clientWidth)).toBe(0);

  // A link can carry anything, and becomes a chip in a page that holds the user's token.
  const link = `${permalink(roomId, "$a")}"onfocus="window.broken=1"tabindex="0"autofocus="`;
  await goal.getByTestId("button-edit-notes").click();
  await page.evaluate((words) => navigator.clipboard.writeText(words), `${link} <img src=x onerror=window.broken=1>`);
  await page.keyboard.press("ControlOrMeta+v");
  const box = goal.getByTestId("input-notes");
  await expect(box.getByTestId("note-ref")).toHaveText("A message");
  // The pasted markup has to stand in the box as plain characters.
  await expect(box).toContainText("<img src=x");
  await goal.getByTestId("button-save-notes").click();
  await expect(goal.getByTestId("my-notes").getByTestId("note-ref")).toHaveText("A message");
  await expectUnharmed();

  await page.getByTestId("button-goal-back").click();
  await page.getByTestId("goal-row").filter({ hasText: "Good goal" }).getByRole("button").first().click();
  await expect(goal).toContainText("No description yet.");
  await expectUnharmed();
});
