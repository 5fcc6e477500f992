/*
 * Checks the wording and grouping of goal changes without rendering anything: time spans,
 * sentences for one change or several, label length, and which rows share a line. The helpers
 * change and rows build just enough content and events for that. The expected sentences are the
 * English texts, so a new wording in the translations has to be followed here.
 */
import { expect, test } from "vitest";
import { buildGoalUnsavedContent } from "../../../model/goals/buildGoalContent.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { formatTimeSpan } from "./formatTimeSpan.ts";
import { describeGoalChanges, goalChangeItem, readGoalChange } from "./goalChange.ts";
import { findGoalRuns } from "./goalRuns.ts";

/**
 * Content with a single goal key. The fields must be an object for the change to be recognised, so
 * the default is an empty one.
 */
const change = (kind: string, fields: object = {}, body: unknown = "") => ({
  [`com.wyndlark.goal.${kind}`]: fields,
  body,
});

// Only times of the plain form with equal hours are shortened. "2:05 PM" doesn't match that form,
// so both ends stay whole although the hour is the same.
test.each([
  ["14:05", "14:05", "14:05"],
  ["14:05", "14:20", "14:05–20"],
  ["13:58", "14:03", "13:58–14:03"],
  ["2:05 PM", "2:20 PM", "2:05 PM–2:20 PM"],
])("from %s to %s is %s", (from, to, span) => {
  expect(formatTimeSpan(from, to)).toBe(span);
});

// Only the part up to the first colon is cut, so "The plan: now" keeps its own colon, and a body
// without one is the label itself. An empty label becomes "a message". An unknown status has no
// line, and a description that isn't text has a line but no quote.
test.each([
  [change("saved", {}, "Saved to the goal: The plan: now"), { what: "saved “The plan: now”" }],
  [change("saved", { replaces: "$a" }, "Saved to the goal:"), { what: "saved a newer version: a message" }],
  [change("unsaved", {}, "plan"), { what: "took “plan” off the goal" }],
  [buildGoalUnsavedContent("$a", ""), { what: "took a message off the goal" }],
  [change("keeper", { user_id: "@me:s" }), { what: "became keeper of the Brief" }],
  [change("keeper", { user_id: "@bob:s" }), { what: "made Bob keeper of the Brief" }],
  [change("status", { status: "done", note: "Why" }), { what: "set it", status: "done", text: "Why" }],
  [change("status", { status: "lost" }), undefined],
  [change("description", { description: 7 }), { what: "changed the description" }],
  [change("brief", {}, "Secret"), undefined],
])("%j has its line", (content, expected) => {
  expect(readGoalChange(content, () => "Bob", "@me:s")).toEqual(expected);
});

test("a label stays a label, however long", () => {
  // The limit of 80 characters includes the ellipsis, which leaves 79 letters.
  expect(goalChangeItem({ body: `Saved: ${"W".repeat(60_000)}` })).toBe(`“${"W".repeat(79)}…”`);
});

// Notes count as cleared only when the run is that one change. With a second change behind it, the
// sentence says that they were updated.
test.each([
  ["notes", ["(notes cleared)"], true, "cleared your notes"],
  ["notes", ["(notes cleared)", "New"], false, "updated their notes"],
  ["notes", ["New"], true, "updated your notes"],
  ["saved", ["a", "b"], true, "saved 2 messages"],
] as const)("%s of %j", (kind, bodies, mine, sentence) => {
  const contents = bodies.map((body) => ({ body }));
  expect(describeGoalChanges(kind, contents, mine)).toBe(sentence);
});

/** A letter is a change of that sender, "." a message; behind it stands the kind, "s" for saved, "b" for the Brief, "!" for a status. */
function rows(script: string): TimelineEvent[] {
  const kinds: Record<string, Record<string, unknown>> = {
    s: change("saved"),
    b: change("brief"),
    "!": change("status"),
  };
  // Each word is taken apart by character: "as" is sender "a" with kind "s". The lone "." has no
  // kind and gets empty content, so it is no goal change. The index serves as ID and time.
  return script.split(" ").map(([sender = "", kind = ""], index) => ({
    eventId: `$${index}`,
    roomId: "!r",
    sender,
    type: "m.room.message",
    timestamp: index,
    content: kinds[kind] ?? {},
  }));
}

// Expected lines are parted by blanks, and rows told together are joined by "+". Another sender,
// another kind or a message ends a run. Status changes have no kind, so two in a row stay two
// lines. In the last case the ignored row $1 is passed over and the run goes on as "0+2".
test.each([
  ["as as as", "", "0+1+2"],
  ["as bs as", "", "0 1 2"],
  ["as ab as", "", "0 1 2"],
  ["as . as", "", "0 2"],
  ["as a! a! as", "", "0 1 2 3"],
  ["as b! as", "$1", "0+2"],
])("the lines of %s, with %j ignored, are %s", (script, ignored, expected) => {
  const runs = findGoalRuns(rows(script), new Set([ignored]));
  const lines = [...runs.values()].map((run) => run.map(({ eventId }) => eventId.slice(1)).join("+"));
  expect(lines.join(" ")).toBe(expected);
});

// Runs are remembered by the event object of their first row, so the same rows have to be passed
// again; equal copies would not find the earlier list.
test("a run stays the same object until it changes", () => {
  const [first, second, third] = rows("as as as");
  if (!first || !second || !third) throw new Error("no rows");
  const none = new Set<string>();
  const before = findGoalRuns([first, second], none).get(first);
  expect(findGoalRuns([first, second], none).get(first)).toBe(before);
  expect(findGoalRuns([first, second, third], none).get(first)).toHaveLength(3);
});
