/*
 * Runs `buildSystemLines` on short made-up histories and compares the text of every row that stays
 * listed. Small builders make the rows, each case names only the fields it needs, and the test
 * fills in the rest before the call.
 */
import { expect, test } from "vitest";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { buildSystemLines } from "./buildSystemLines.ts";
import type { LineContext } from "./lineContext.ts";

type Row = Partial<TimelineEvent>;

const NOON = new Date(2026, 2, 3, 12).getTime();
const id = (name: string) => `@${name}:hs`;
/**
 * Not a system line: such a row stays listed without a text and parts the groups around it.
 */
const says = (who: string): Row => ({ sender: id(who), type: "m.room.message" });
/**
 * Names no sender, so the default applies and the change counts as Ann's.
 */
const state = (type: string, content = {}, prevContent = {}): Row => ({ type, content, prevContent });
/**
 * `by` is whoever sent the event. Left out, people act for themselves: `leaves("di")` is di's own
 * doing, while `member("di", "join", "leave", "ann")` is a removal by Ann.
 */
const member = (who: string, from: string | undefined, to: string, by = who): Row => ({
  ...state("m.room.member", { membership: to }, { membership: from }),
  stateKey: id(who),
  sender: id(by),
});
const joins = (who: string) => member(who, undefined, "join");
const leaves = (who: string) => member(who, "join", "leave");
const renames = (name: unknown) => state("m.room.name", { name });
const pins = (pinned: unknown, before: unknown) => state("m.room.pinned_events", { pinned }, { pinned: before });
const rules = (text: unknown) => state("com.wyndlark.room_rules", { text });

// A case holds its title, the rows, the expected text of each listed row and, if needed, changes
// to the context; "-" is a listed row without a text. Pins count what each event adds to the list
// before it: two, then none, then `$d`, which makes 3. An endless name is cut to 199 characters
// and an ellipsis. With 21 members, the joining and leaving of others goes untold, but the user's
// own join and a removal still show.
test.each<[string, Row[], string[], Partial<LineContext>?]>([
  ["joins are one line, the user first", [joins("bo"), joins("cy"), joins("me")], ["You, bo and cy joined"]],
  ["a message parts them", [joins("bo"), says("ann"), joins("cy")], ["bo joined", "-", "cy joined"]],
  ["so does midnight", [joins("bo"), { ...joins("cy"), timestamp: NOON + 86_400_000 }], ["bo joined", "cy joined"]],
  ["an invitation doesn't", [joins("bo"), member("cy", undefined, "invite", "ann"), joins("cy")], ["bo and cy joined"]],
  ["a brief visit leaves no trace", [joins("bo"), member("bo", "join", "join"), says("ann"), leaves("bo")], ["-"]],
  ["unless the visitor spoke", [joins("bo"), says("bo"), leaves("bo")], ["bo joined", "-", "bo left"]],
  [
    "removals and bans",
    [..."abcd"].map((who) => member(who, "join", who === "a" ? "ban" : "leave", "ann")),
    ["Ann removed a, b and 2 others"],
  ],
  [
    "being removed",
    [member("me", "join", "leave", "ann"), member("bo", "join", "leave", "ann")],
    ["Ann removed you and bo"],
  ],
  ["being added", [{ ...member("me", "invite", "join"), prevSender: id("ann") }], ["Ann added you"]],
  [
    "the creator's own join",
    [state("m.room.create"), joins("ann"), state("m.room.join_rules")],
    ["Ann created this group"],
  ],
  [
    "the name of somebody who is gone",
    [
      { ...leaves("bo"), prevContent: { membership: "join", displayname: "Bo\u202E" } },
      { ...leaves("cy"), content: { membership: "leave", displayname: {} } },
    ],
    ["Bo and cy left"],
  ],
  [
    "a large room",
    [joins("bo"), joins("me"), leaves("cy"), member("di", "join", "leave", "ann")],
    ["You joined", "Ann removed di"],
    { memberCount: 21 },
  ],
  [
    "the newer of two renames",
    [renames("One"), renames("Two"), says("bo"), renames(3)],
    ["Ann changed the group name to Two", "-", "Ann removed the group name"],
  ],
  ["a name without an end", [renames("ب".repeat(30_000))], [`Ann changed the group name to ${"ب".repeat(199)}…`]],
  [
    "pins add up",
    [pins(["$a", "$b,c"], []), pins(["$a"], ["$a", "$b,c"]), pins(["$a", "$d"], ["$a"])],
    ["Ann pinned 3 messages"],
  ],
  ["pins that are no list", [pins("$a", []), pins({}, null), pins(["$a", 7], 7)], ["Ann pinned a message"]],
  [
    "a direct chat",
    [state("m.room.create"), joins("bo"), says("bo"), renames("One"), rules("Be brief"), rules(" "), leaves("bo")],
    ["-", "Ann removed the rules for agents", "bo left this chat"],
    { isDirect: true },
  ],
  ["notes to self", [rules("Be brief"), pins(["$a"], []), says("me")], ["-"], { isSelf: true }],
])("%s", (_, given, expected, context = {}) => {
  // `...row` comes last, so a case can override any default, as the midnight case does with its
  // timestamp.
  const rows = given.map((row, index) => ({
    eventId: `$${index}`,
    roomId: "!r",
    sender: id("ann"),
    type: "",
    content: {},
    timestamp: NOON,
    ...row,
  }));
  const nameOf = (userId: string) => (userId === id("ann") ? "Ann" : undefined);
  const { events, lines } = buildSystemLines(rows, {
    myUserId: id("me"),
    isDirect: false,
    isSelf: false,
    nameOf,
    ...context,
  });
  // Going through `events` and not `lines` also checks which rows were dropped, and the order of
  // the rest.
  expect(events.map(({ eventId }) => lines.get(eventId) ?? "-")).toEqual(expected);
});
