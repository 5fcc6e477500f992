import { expect, test } from "vitest";
import { calendarDay } from "../../../app/values/calendarDay.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { countTimelineRows } from "../countTimelineRows.ts";
import { layOutRows, rowOfMarker } from "./layOutRows.ts";

const START = new Date(2020, 2, 3, 12).getTime();
const WAITS: Record<string, number> = { ",": 120_000, ".": 120_001, "/": 86_400_000 };

const CONTENTS: Record<string, TimelineEvent["content"]> = {
  "!": { "com.wyndlark.response": {} },
  "*": { "com.wyndlark.topic_update": { status: "done" } },
  "#": { "com.wyndlark.topic_update": { status: "no such" } },
};

/**
 * A letter is a message of that sender; "!" makes it an answer to a card, "*" a change of a topic, "#" one that says
 * nothing, "?" undecryptable; the rest is time passing.
 */
function chat(script: string): TimelineEvent[] {
  let timestamp = START;
  return [...script.matchAll(/([,./]?) ?([a-z])([!?*#]?)/g)].map(([, wait = "", sender = "", kind], index) => ({
    eventId: `$${index}`,
    roomId: "!r",
    sender,
    type: "m.room.message",
    timestamp: (timestamp += WAITS[wait] ?? 0),
    content: CONTENTS[kind ?? ""] ?? {},
    decryptionError: kind === "?" ? "No key" : undefined,
  }));
}

test.each([
  ["runs of one sender", "a a, a. a b", null, "|first middle last standalone standalone"],
  ["an answer to a card carries no name", "c b! b", null, "|standalone _ standalone"],
  ["and parts no run", "b b! b", null, "|first _ last"],
  ["changes of topics stand apart from messages", "a a* a* a# a", null, "|standalone first last _ standalone"],
  ["nor does a fold carry one", "b? b? b", null, "|2 _ standalone"],
  ["a fold ends at midnight", "a? b?/ a?", null, "|2 _ |1"],
  ["and at the first unread row", "a? a? a?", "$1", "|1 2 _"],
])("%s", (_, script, firstUnreadId, expected) => {
  const drawn = layOutRows(chat(script), { firstUnreadId }).map((layout) =>
    layout.drawn ? `${layout.startsDay ? "|" : ""}${layout.missing || layout.position}` : "_",
  );
  expect(drawn.join(" ")).toBe(expected);
});

test.each([
  ["of the day of its root", 0, [false, true]],
  ["of a later day", -1, [true, true]],
])("a thread's first reply %s: dates stand above %j", (_, days, expected) => {
  const dayAbove = calendarDay(START) + days;
  const layouts = layOutRows(chat("a/ a"), { firstUnreadId: null, dayAbove });
  expect(layouts.map(({ startsDay }) => startsDay)).toEqual(expected);
});

test.each([
  ["a b c", "$1"],
  ["a b! b! c", "$3"],
  ["a b!", undefined],
])("in %s the unread line of the second row stands at %s", (script, expected) => {
  expect(rowOfMarker(layOutRows(chat(script), { firstUnreadId: "$1" }), "$1")).toBe(expected);
});

test.each([
  ["a? a! a? a?", 1],
  ["a? a?/ a?", 2],
  ["a? a a? a!", 3],
])("paging counts %s as %i", (script, count) => {
  expect(
    countTimelineRows(chat(script), { myUserId: "me", isDirect: false, isSelf: false, nameOf: () => undefined }),
  ).toBe(count);
});
