import { expect, test } from "vitest";
import { computeFirstUnread, type LoadedHistory, type ReadPoint } from "./computeFirstUnread.ts";

/** "b20" is a message of b at the time 20, with the ID "$20". The user is "a"; "A20" answers a card. */
const rowsOf = (script: string) =>
  script.split(" ").map((word) => ({
    eventId: `$${word.slice(1)}`,
    roomId: "!r",
    sender: word.charAt(0).toLowerCase(),
    type: "m.room.message",
    content: word.startsWith("A") ? { "com.wyndlark.response": {} } : {},
    timestamp: Number(word.slice(1)),
  }));

test.each<[string, string, Partial<ReadPoint>, Partial<LoadedHistory>, string | undefined]>([
  ["the row after the receipt's, however late that was sent", "b10 b20 b30", {}, { oldestTs: 10 }, "$20 gapless"],
  ["an own message moves the read point", "b20 a30 b40", {}, { oldestTs: 20 }, "$40 gapless"],
  ["an answer to a card doesn't", "b10 b20 A30 b40", {}, { oldestTs: 10 }, "$20 gapless"],
  ["one sent since the opening doesn't", "b10 b20 a60", {}, { oldestTs: 10 }, "$20 gapless"],
  ["what came since the opening is not unread", "b10 b60", {}, { oldestTs: 10 }, undefined],
  ["the first loaded row is only a guess", "b30 b40", { sentAt: 10 }, { oldestTs: 30 }, "$30 guess"],
  ["so is one found by the receipt's own time", "b15 b30", {}, { oldestTs: 15 }, "$30 guess"],
  ["rows around the receipt leave a gap", "b10 b20 b40", {}, { oldestTs: 40 }, "$20 plausible"],
  ["nothing lies before the start", "b30", {}, { oldestTs: 30, hasStart: true }, "$30 gapless"],
])("%s", (_, script, point, history, expected) => {
  const read = { myUserId: "a", openedAt: 50, eventId: "$10", receiptTs: 25, ...point };
  const found = computeFirstUnread(rowsOf(script), read, { hasStart: false, ...history });
  const certainty = found?.gapless ? "gapless" : found?.plausible ? "plausible" : "guess";
  expect(found && `${found.eventId} ${certainty}`).toBe(expected);
});
