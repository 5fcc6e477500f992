/*
 * Pins the limits between the wordings, with a time ahead of now and fractions of a minute among
 * the cases.
 */
import { expect, test } from "vitest";
import { formatContactTimeAgo } from "./formatContactTimeAgo.ts";

test.each([
  [-5, /^Just now$/],
  [0.9, /^Just now$/],
  [59.9, /^59 min ago$/],
  [60, /^1 h ago$/],
  [24 * 60 - 1, /^23 h ago$/],
  [24 * 60, /^(Mar 9|9 Mar)$/],
])("a message of %d minutes ago", (minutes, text) => {
  // Months count from zero, so this is 10 March, at local noon.
  const now = new Date(2026, 2, 10, 12).getTime();
  expect(formatContactTimeAgo(now - minutes * 60_000, now)).toMatch(text);
});
