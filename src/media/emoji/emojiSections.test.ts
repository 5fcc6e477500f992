/*
 * Checks the order of search results and the upkeep of the recent emojis.
 */
import { expect, test } from "vitest";
import { readRecentEmojis, recordRecentEmoji } from "./emojiChoices.ts";
import { searchEmoji } from "./emojiSections.ts";

test("the search puts a whole name first and a part of a word last", () => {
  // One entry for each rank, best first. They go in reversed, so only the ranking can restore the
  // order, and "dog" must drop out.
  const best = [["cat"], ["catfish"], ["tiger", "cat"], ["black cats"], ["ox", "cattle"], ["location"]];
  const entries = [["dog"], ...best.toReversed()].map(([label = "", ...tags]) => ({
    unicode: "",
    group: 0,
    label,
    tags,
  }));
  expect(searchEmoji(entries, " Cat ").map(({ label }) => label)).toEqual(best.map(([label]) => label));
});

test("the recents are the last eighteen different picks", () => {
  // The nineteenth pick pushes out the first. Picking 🐂 again then moves it to the front without a
  // double, which leaves 🐁 last.
  const picks = Array.from({ length: 19 }, (_, index) => String.fromCodePoint(0x1f400 + index));
  for (const emoji of [...picks, "🐂"]) recordRecentEmoji(emoji);
  expect(readRecentEmojis()).toEqual(["🐂", ...picks.slice(3).toReversed(), "🐁"]);
});
