/*
 * Checks that times in the goal sheet, the list of pins and a thread carry the date once they are
 * days old. Everything is written today, then the page's clock is moved on, and each place is
 * opened in turn.
 */
import { startGoal } from "../goals/steps.ts";
import { expect } from "../harness/journey.ts";
import { choose, row, test } from "../sending/chatOfTwo.ts";
import { openFromList, thread } from "./threadPane.ts";

const DAY_MS = 86_400_000;

test("five days later, a thread, a pin and a goal tell the day and not only the hour", async ({
  chat: { page, bo, roomId },
}) => {
  const root = await bo.say(roomId, "Who sails?");
  await bo.sayInThread(roomId, root, "I do.");
  await startGoal(bo, roomId, { title: "Sail to Gotland" });
  await expect(row(page, "Sail to Gotland")).toBeVisible();
  await choose(page, "Who sails?", "Pin");
  // Formatted before the jump and in the test's own process, whose clock the page's clock doesn't
  // touch.
  const day = new Intl.DateTimeFormat("en-GB", { month: "short", day: "numeric" }).format(Date.now());
  // 5 × 86,400,000 ms are 432,000,000 ms.
  await page.clock.setSystemTime(Date.now() + 5 * DAY_MS);

  await choose(page, "Ahoy", "Save to goal");
  const sheet = page.getByTestId("save-to-goal-sheet");
  await expect(sheet).toContainText(`updated ${day}`);
  await page.keyboard.press("Escape");
  await page.getByTestId("pinned-banner").getByRole("button", { name: "View 1 pinned" }).click();
  await expect(page.getByRole("dialog", { name: "Pinned messages" })).toContainText(` · ${day}`);
  await page.keyboard.press("Escape");
  await openFromList(page, "Who sails?");
  await expect(thread(page).locator(".rule")).toContainText([day, "1 reply"]);
});
