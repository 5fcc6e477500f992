/*
 * Checks how a goal's changes are told in its thread, and whose word on its status counts. Changes
 * are sent first by a member, by the agent that started the goal and by its owner's second device;
 * then the page is opened and its lines are compared as a whole.
 */
import { buildGoalStatusContent, buildGoalUnsavedContent } from "../../src/model/goals/buildGoalContent.ts";
import { test } from "../harness/agents.ts";
import { expect } from "../harness/journey.ts";
import { openGoal, reply, saved, startGoal, writeBrief } from "./steps.ts";

test("changes are short lines, like ones in one, and an agent's goal is its owner's to decide", async ({
  person,
  peer,
  room,
  agent,
}) => {
  const [ann, bo] = await Promise.all([person("ann"), peer("bo")]);
  const { page } = ann;
  const [scout, annsPhone] = await Promise.all([agent(ann, "Scout"), peer(ann)]);
  const roomId = await room([ann, bo, scout], { name: "Harbour" });
  const rootId = await startGoal(scout, roomId, { title: "Ship it", keeper: scout.userId });
  const say = (content: object, who = bo) => reply(who, roomId, rootId, content);

  // Two saves come here and a third after the refused status. Since that status leaves no line,
  // the three still join into one.
  for (const label of ["One", "Two"]) await say(saved("$gone", { label }));
  await say(buildGoalStatusContent("done", "Not mine to say"));
  await say(saved("$gone", { label: "Three" }));
  // The agent started the goal and keeps its Brief, yet its status doesn't count either; only the
  // one from its owner's device does.
  await say(buildGoalStatusContent("done", "Nor its own"), scout);
  // The reason runs to 125 characters: 14 times 8, and 13 spaces. It fits the usual width but not
  // the narrow one set later.
  await say(buildGoalStatusContent("dropped", Array.from({ length: 14 }, () => "too late").join(" ")), annsPhone);
  await say(buildGoalUnsavedContent("$gone", "Three"));
  await writeBrief(scout, roomId, rootId, "Secret of the Brief");

  await page.getByTestId(`room-${roomId}`).click();
  await openGoal(page, "Ship it");
  await expect(page.getByTestId("goal-page").getByTestId("goal-status")).toHaveText("Dropped");
  await page.getByTestId("button-goal-messages").click();
  const lines = page.getByTestId("goal-change");
  // A list has to match in number and order, so a line for either refused status would fail here.
  await expect(lines).toHaveText([
    /Scout became keeper of the Brief/,
    new RegExp(`${bo.username} saved 3 messages`),
    /You set itDropped/,
    new RegExp(`${bo.username} took “Three” off the goal`),
    /Scout updated the Brief/,
  ]);
  // The one place is the Brief itself; the line about its update must not repeat the text.
  await expect(page.getByText("Secret of the Brief")).toHaveCount(1);

  await lines.getByTestId("button-goal-run").click();
  await expect(page.getByTestId("goal-run-list").getByRole("button")).toHaveText(["“One”", "“Two”", "“Three”"]);

  // What fits needs no button, and what no longer fits gets one.
  const showAll = lines.getByRole("button", { name: "Show all" });
  await expect(showAll).toHaveCount(0);
  // The line is already drawn when the window narrows, so the button has to follow the new width.
  await page.setViewportSize({ width: 320, height: 700 });
  await expect(showAll).toBeVisible();
  await showAll.click();
  await expect(showAll).toBeHidden();

  await lines.getByTestId("button-goal-brief-line").click();
  await expect(page.getByTestId("goal-brief")).toBeInViewport();
});
