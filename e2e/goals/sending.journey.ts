/*
 * Checks that a status which fails to send and is saved again reaches the room as a single event,
 * counted on a peer's side because the page would show "Done" either way.
 */
import { isSend, row, test, write } from "../sending/chatOfTwo.ts";
import { expect } from "../harness/journey.ts";
import { openGoal, startGoal } from "./steps.ts";

test("a status that is saved again after a failure is one change", async ({ person, peer, room, fault }) => {
  const [ann, bo] = [await person("ann"), await peer("bo")];
  const { page } = ann;
  const roomId = await room([ann, bo], { name: "Harbour" });
  // From another device of hers: whoever starts a goal decides about it.
  await startGoal(await peer(ann), roomId, { title: "Sail to Hull", keeper: bo.userId });
  await page.getByTestId(`room-${roomId}`).click();
  const goal = await openGoal(page, "Sail to Hull");
  await goal.getByTestId("button-goal-status").click();
  await page.getByTestId("option-goal-status-done").click();

  const undo = fault((request) => (isSend(request) ? { status: 503 } : undefined));
  const save = page.getByTestId("button-save-goal-status");
  await save.click();
  await expect(page.getByRole("alert")).toHaveText("The change couldn't be sent. Try again.");
  undo();
  // The sheet is still open with its choice, so this repeats the same change.
  await save.click();
  await expect(page.getByTestId("goal-status-sheet")).toBeHidden();
  await expect(goal.getByTestId("goal-status")).toHaveText("Done");

  // Whatever is sent again by itself goes out before this.
  await page.getByTestId("button-goal-back").click();
  await page.getByTestId("tab-chat").click();
  await write(page, "All done");
  await expect(row(page, "All done")).toBeVisible();
  // Once Bo has this message, a second status sent before it would be there to count.
  await bo.waitFor(roomId, "All done");
  // Looks for the key in the content and not for a text, so a status event counts whatever its
  // words are.
  const changes = (await bo.events(roomId)).filter(({ content }) => "com.wyndlark.goal.status" in content);
  expect(changes).toHaveLength(1);
});
