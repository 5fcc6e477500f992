/*
 * Checks the two calculations that keep rows still, `keepOrder` and `shiftInSight`, on lists
 * written as short strings.
 */
import { expect, test } from "vitest";
import type { ChatListRoom } from "../../../model/rooms/chatListRoom.ts";
import type { ListEntry } from "./arrangeRows.ts";
import { keepOrder, keyOf, shiftInSight } from "./steadyRows.ts";

/** A letter is a chat, "W" the row "Waiting for you", "H" a heading. */
const list = (script: string): ListEntry[] =>
  [...script].map((letter) => {
    if (letter === "W") return { row: "waiting" };
    return letter === "H" ? { heading: letter, over: "pinned" } : ({ roomId: letter } as ChatListRoom);
  });

// In the expected text "-" is a place left free, "waiting" and "pinned" are the keys of a row and
// a heading, and the space is only for reading. When "abcd" becomes "dac", b leaves its place free
// and the others stay: "a-cd".
test.each([
  ["a chat has risen", "abcd", "dabc", "abcd"],
  ["something waits", "abc", "Wabc", "abc waiting"],
  ["a chat has gone", "abcd", "dac", "a-cd"],
  ["nothing waits any more", "Wabc", "abc", "-abc"],
  ["a chat was pinned", "abc", "Hcab", "abc"],
  ["the last pinned chat isn't any more", "Habc", "bca", "pinned abc"],
  ["the first chats have come", "", "Habc", "pinned abc"],
])("while somebody aims at a row and %s, none moves", (_, shown, now, expected) => {
  const kept = keepOrder(list(shown), list(now)).map((entry) => ("gone" in entry ? "-" : keyOf(entry)));
  expect(kept.join("")).toBe(expected.replace(" ", ""));
});

const sight = { height: 180, rowHeight: 60 };

// From 150 to 330, rows of 60 show c to f, the outer two in part. If e rises to the top, c and d
// move by 60, f by 0 and e by -240; the upper middle of the sorted shifts is 60.
test.each([
  ["a chat from below rises past them", "abcdefgh", "habcdefg", 60],
  ["a chat rises from above them", "abcdefgh", "bacdefgh", 0],
  ["one of them rises", "abcdefgh", "eabcdfgh", 60],
  ["something waits", "abcdefgh", "Wabcdefgh", 60],
  ["they are gone", "abcdefgh", "ab", 0],
])("the rows in sight, c to f: %s", (_, before, after, shift) => {
  expect(shiftInSight(list(before), list(after), { ...sight, top: 150 })).toBe(shift);
});
