/*
 * Checks which names that computers give themselves are shown, trimmed, and which become empty.
 */
import { expect, test } from "vitest";
import { computerName } from "./computerName.ts";

// The "Security" row counts as one word and fails by its 45 characters.
test.each([
  ["ip-10-0-12-34.eu-west-1.compute.internal", "ip-10-0-12-34.eu-west-1.compute.internal"],
  [" Ann’s MacBook Pro (2) ", "Ann’s MacBook Pro (2)"],
  ["安的电脑", "安的电脑"],
  ["Tap the first number", ""],
  ["http://127.0.0.1/", ""],
  ["Security-check-your-agent-will-be-deleted-now", ""],
  ["Desk\nAllow", ""],
])("%j is shown as %j", (typed, shown) => expect(computerName(typed)).toBe(shown));
