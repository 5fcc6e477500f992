/*
 * Checks the cards made from a team's role map: leads are dropped and the rest sorted by role.
 */
import { expect, test } from "vitest";
import { editTeamCards } from "./editTeamCards.ts";

test("everybody but the leads gets a card, those who build first", () => {
  // The entries stand in reverse of the expected order, so the test fails if the sort is dropped.
  const roles = { "@me:x": "lead", "@d:x": "Docs", "@q:x": "qa", "@b:x": "build", "@other:x": "lead" };
  expect(editTeamCards({ roles }, "@me:x")).toEqual([
    { id: "member-0", role: "Build", mode: "select", picked: "@b:x" },
    { id: "member-1", role: "QA", mode: "select", picked: "@q:x" },
    { id: "member-2", role: "Docs", mode: "select", picked: "@d:x" },
  ]);
});
