/*
 * Checks the contents that the goal builders make, the input they refuse, and that an edit can't
 * strip a goal of its record. The builders are called directly, without a thread around them.
 */
import { expect, test } from "vitest";
import {
  buildGoalDescriptionContent,
  buildGoalKeeperContent,
  buildGoalNotesContent,
  buildGoalRootContent,
  buildGoalSavedContent,
  buildGoalStatusContent,
  buildGoalUnsavedContent,
  type GoalMessageContent,
} from "./buildGoalContent.ts";
import { GOAL_CONTENT_KEY, keepGoalKeys } from "./goalContent.ts";

// The third column is what follows the goal's own key: "" for the root, ".status" for a status.
// The rows show that line breaks in a title become blanks, while those in a description stay as
// "\n".
test.each<[GoalMessageContent, string, string, unknown]>([
  [buildGoalRootContent(" Ship\nit "), "Goal: Ship it", "", { title: "Ship it", description: "" }],
  [buildGoalRootContent("T", "a\r\nb"), "Goal: T\n\na\nb", "", { title: "T", description: "a\nb" }],
  [buildGoalKeeperContent(" @a:s ", "Ann"), "Brief kept by Ann", ".keeper", { user_id: "@a:s" }],
  [buildGoalStatusContent("working", " "), "Set In progress", ".status", { status: "working" }],
  [buildGoalStatusContent("done", " ok "), "Set Done: ok", ".status", { status: "done", note: "ok" }],
  [buildGoalSavedContent("$a", "x\ny"), "Saved to the goal: x y", ".saved", { event_id: "$a" }],
  [buildGoalUnsavedContent("$a", " "), "Taken off the goal: a message", ".unsaved", { event_id: "$a" }],
  [buildGoalDescriptionContent(" "), "Description cleared", ".description", { description: "" }],
  [buildGoalDescriptionContent("d"), "Description: d", ".description", { description: "d" }],
  [buildGoalNotesContent(""), "(notes cleared)", ".notes", {}],
])("builds %j", (content, body, key, change) => {
  expect(content.body).toBe(body);
  expect(content[GOAL_CONTENT_KEY + key]).toEqual(change);
});

// The calls are wrapped in functions, so that the error is thrown inside the expectation and not
// while the table is built.
test.each([
  [() => buildGoalRootContent(" "), "A goal needs a title."],
  [() => buildGoalKeeperContent("@a b:s"), "Name the agent by its ID."],
  [() => buildGoalSavedContent("~txn", "x"), "Save a message by its ID."],
])("refuses what no reader would take", (build, message) => {
  expect(build).toThrow(message);
});

test("an edit that rewrote the words without the goal's marks leaves it a goal", () => {
  const first = buildGoalRootContent("T");
  // The new body stays, and the goal's record comes back from the first content.
  expect(keepGoalKeys({ body: "new" }, first)).toEqual({ body: "new", [GOAL_CONTENT_KEY]: first[GOAL_CONTENT_KEY] });
});
