/*
 * Runs foldGoal() over small made-up threads and checks the goal that comes out: who may change
 * what, how saved messages group into versions, whose notes count, and which replies are ignored
 * or counted as messages. Most tests describe replies as short tuples, which fold() turns into
 * events behind a root from started(). Expected IDs and times follow from a reply's place in its
 * list: the first is $2 at time 2, because the root holds time 1.
 */
import { describe, expect, test } from "vitest";
import { buildGoalNotesContent, buildGoalRootContent } from "./buildGoalContent.ts";
import { foldGoal, type GoalEventInput } from "./foldGoal.ts";
import type { GoalRecord } from "./goalRecord.ts";

const ROOT = "$root";
const ANN = "@ann:s";
const BOT = "@bot:s";
const BOB = "@bob:s";
/**
 * The bot is Ann's agent. Ann and Bob have no owner, so their goals are decided by themselves.
 */
const ownerOf = (userId: string): string | null => (userId === BOT ? ANN : null);

const started = (sender: string): GoalEventInput => ({
  content: buildGoalRootContent("Ship it", "By Friday"),
  sender,
  ts: 1,
  id: ROOT,
});

/**
 * The body is needed where the text itself is the change, as in a Brief or notes.
 */
type Reply = [sender: string, change: Record<string, unknown>, body?: string];
/**
 * These helpers take unknown values, so that tests can also send what a well-behaved client
 * wouldn't.
 */
const keeper = (userId: unknown) => ({ "com.wyndlark.goal.keeper": { user_id: userId } });
const status = (value: unknown) => ({ "com.wyndlark.goal.status": { status: value } });
/**
 * The "replaces" field is left out altogether when it isn't given, as in a plain save.
 */
const saved = (eventId: unknown, replaces?: unknown) => ({
  "com.wyndlark.goal.saved": { event_id: eventId, ...(replaces !== undefined && { replaces }) },
});
const unsaved = (eventId: string) => ({ "com.wyndlark.goal.unsaved": { event_id: eventId } });
const description = (text: unknown) => ({ "com.wyndlark.goal.description": { description: text } });
const BRIEF = { "com.wyndlark.goal.brief": {} };
const NOTES = { "com.wyndlark.goal.notes": {} };

/** The replies come one millisecond after the other, from 2 on, and are named after that: $2, $3, … */
function fold(creator: string, replies: Reply[]): GoalRecord {
  const events = replies.map(([sender, change, body], index): GoalEventInput => {
    const ts = index + 2;
    return { content: { msgtype: "m.notice", body, ...change }, sender, ts, id: `$${ts}` };
  });
  // The events go in newest first, so each test that uses this helper also depends on foldGoal()
  // putting them in order.
  const goal = foldGoal(ROOT, started(creator), events.toReversed(), { ownerOf });
  if (!goal) throw new Error("no goal");
  return goal;
}

test("a goal begins with what its root says", () => {
  // The strict comparison also proves that a goal without a keeper or a Brief has no such fields,
  // not even undefined ones.
  expect(fold(ANN, [])).toStrictEqual({
    rootId: ROOT,
    title: "Ship it",
    description: "By Friday",
    creator: ANN,
    at: 1,
    status: "working",
    saved: [],
    notes: {},
    ignored: [],
    messages: 0,
    finished: false,
    changedAt: 1,
  });
});

// The limit is 120 characters. A title of 121 keeps its first 119 and gets an ellipsis, which
// makes 120 again, while one of exactly 120 stays whole.
test.each<[string, unknown, string | null]>([
  ["a blank title", { title: " \n " }, null],
  ["a list", [{ title: "T" }], null],
  ["a title that is no text", { title: { toString: "x" } }, null],
  ["121 characters", { title: "x".repeat(121) }, `${"x".repeat(119)}…`],
  ["120 characters", { title: "x".repeat(120) }, "x".repeat(120)],
])("a root with %s", (_, start, title) => {
  const root = { content: { "com.wyndlark.goal": start }, sender: ANN, ts: 1, id: ROOT };
  expect(foldGoal(ROOT, root, [], { ownerOf })?.title ?? null).toBe(title);
});

describe("rights", () => {
  // Each row gives the creator, the replies and just those fields of the goal that matter to it.
  // In goals that the bot created, Ann decides the status as its owner, but the description stays
  // with the bot.
  test.each<[string, string, Reply[], Partial<GoalRecord>]>([
    ["the creator names the keeper", ANN, [[ANN, keeper(BOT)]], { keeper: BOT, finished: true, changedAt: 2 }],
    ["anybody else doesn't", ANN, [[BOB, keeper(BOB)]], { finished: false, ignored: ["$2"], changedAt: 1 }],
    ["the owner of the creating agent does", BOT, [[ANN, keeper(BOB)]], { keeper: BOB }],
    ["the agent itself does as well", BOT, [[BOT, keeper(BOT)]], { keeper: BOT }],
    ["a keeper without a name is none", ANN, [[ANN, keeper("")]], { finished: false, ignored: ["$2"] }],

    ["the creator sets the status", ANN, [[ANN, status("done")]], { status: "done", ignored: [] }],
    ["another member doesn't", ANN, [[BOB, status("done")]], { status: "working", ignored: ["$2"] }],
    ["an agent's goal is decided by its owner", BOT, [[ANN, status("done")]], { status: "done", ignored: [] }],
    ["and not by the agent", BOT, [[BOT, status("done")]], { status: "working", ignored: ["$2"] }],
    ["an unknown status is none", ANN, [[ANN, status("lost")]], { status: "working", ignored: ["$2"] }],

    ["the creator describes the goal", ANN, [[ANN, description("New")]], { description: "New", changedAt: 2 }],
    ["the decider doesn't", BOT, [[ANN, description("New")]], { description: "By Friday", ignored: ["$2"] }],
    ["a description that is no text clears it", ANN, [[ANN, description(7)]], { description: "" }],

    ["a Brief needs a keeper", ANN, [[BOT, BRIEF, "B"]], { ignored: ["$2"] }],
    [
      "the keeper writes the Brief, nobody else",
      ANN,
      [
        [ANN, keeper(BOT)],
        [BOT, BRIEF, " One\r\ntwo "],
        [ANN, BRIEF, "mine"],
        [BOT, BRIEF, "  "],
      ],
      { brief: { text: "One\ntwo", by: BOT, at: 3, id: "$3" }, ignored: ["$4", "$5"], changedAt: 3 },
    ],
  ])("%s", (_, creator, replies, expected) => {
    expect(fold(creator, replies)).toMatchObject(expected);
  });
});

test("the last Brief stays, marked, until the new keeper writes one", () => {
  const replies: Reply[] = [
    [ANN, keeper(BOT)],
    [BOT, BRIEF, "Old"],
    [ANN, keeper(BOB)],
    [BOT, BRIEF, "Too late"],
  ];
  // Bob becomes keeper at 4, which marks the Brief from 3 and is the latest change. The bot's
  // Brief at 5 is refused, since the bot is no longer the keeper.
  expect(fold(ANN, replies)).toMatchObject({
    brief: { text: "Old", by: BOT, fromEarlierKeeper: true },
    ignored: ["$5"],
    changedAt: 4,
  });
  // The new Brief replaces the old one whole, so the mark of an earlier keeper is gone with it.
  expect(fold(ANN, [...replies, [BOB, BRIEF, "New"]]).brief).toStrictEqual({ text: "New", by: BOB, at: 6, id: "$6" });
});

// Each expected item lists its newest version first, then the earlier ones. A replacement joins
// two messages into one item, and taking one of them off leaves the other standing. Where links
// contradict each other the later one holds: once $c replaces $a, the earlier link from $b is void
// and $b stands alone.
test.each<[string, Reply[], [string, ...string[]][]]>([
  [
    "newest first",
    [
      [ANN, saved("$a")],
      [BOB, saved("$b")],
    ],
    [["$b"], ["$a"]],
  ],
  [
    "saved again, and on top again",
    [
      [ANN, saved("$a")],
      [BOB, saved("$b")],
      [BOB, saved("$a")],
    ],
    [["$a"], ["$b"]],
  ],
  [
    "taken off by anybody",
    [
      [ANN, saved("$a")],
      [BOB, unsaved("$a")],
    ],
    [],
  ],
  [
    "versions in one item",
    [
      [ANN, saved("$a")],
      [BOT, saved("$b", "$a")],
      [BOT, saved("$c", "$b")],
    ],
    [["$c", "$b", "$a"]],
  ],
  [
    "the earlier version again once the newer is taken off",
    [
      [ANN, saved("$a")],
      [BOT, saved("$b", "$a")],
      [BOB, unsaved("$b")],
    ],
    [["$a"]],
  ],
  [
    "the newer alone once the earlier is taken off",
    [
      [ANN, saved("$a")],
      [BOT, saved("$b", "$a")],
      [BOB, unsaved("$a")],
    ],
    [["$b"]],
  ],
  [
    "no version that was saved later",
    [
      [BOT, saved("$b", "$a")],
      [ANN, saved("$a")],
    ],
    [["$a"], ["$b"]],
  ],
  [
    "no circle, the later replacement counts",
    [
      [ANN, saved("$a")],
      [ANN, saved("$b")],
      [BOT, saved("$a", "$b")],
      [BOT, saved("$b", "$a")],
    ],
    [["$b", "$a"]],
  ],
  [
    "no circle of three",
    [
      [ANN, saved("$a")],
      [ANN, saved("$b", "$a")],
      [ANN, saved("$c", "$b")],
      [BOT, saved("$a", "$c")],
    ],
    [["$a", "$c", "$b"]],
  ],
  [
    "one newer version only",
    [
      [ANN, saved("$a")],
      [BOT, saved("$b", "$a")],
      [BOT, saved("$c", "$a")],
    ],
    [["$c", "$a"], ["$b"]],
  ],
  [
    "nothing by a false ID",
    [
      [ANN, saved("a")],
      [ANN, saved({ $: 1 })],
      [ANN, saved("$b", 5)],
    ],
    [["$b"]],
  ],
])("saved: %s", (_, replies, items) => {
  const goal = fold(ANN, replies);
  expect(goal.saved.map((item) => [item.eventId, ...item.earlier])).toEqual(items);
  // Saving is open to everyone, and a false ID makes no change at all, so neither ends up among
  // the ignored replies.
  expect(goal.ignored).toEqual([]);
});

// Bob's second reply clears his notes, and Ann's stay. The sender "__proto__" shows that a name
// with a meaning in JavaScript is kept like any other.
test("everyone has notes of their own, and they change nothing else", () => {
  const replies: Reply[] = [
    [ANN, NOTES, "Mine"],
    [BOB, NOTES, "His"],
    [BOB, buildGoalNotesContent(" "), "(notes cleared)"],
    ["__proto__", NOTES, "Nobody's"],
  ];
  const goal = fold(ANN, replies);
  expect(Object.values(goal.notes).map(({ by, text }) => [by, text])).toEqual([
    [ANN, "Mine"],
    ["__proto__", "Nobody's"],
  ]);
  // Notes are no messages and don't move the time of the last change, which is still that of the
  // root.
  expect(goal).toMatchObject({ changedAt: 1, ignored: [], messages: 0 });
});

// $2 and $3 count as messages, as the mark in $3 is a string and no record. In $4 the status comes
// first and is refused, so its save isn't tried. In $5 the save has no valid ID and makes no
// change, which lets the description through. $6 answers a card and isn't counted.
test("a reply makes one change, the first that its marks name; one without marks is a message", () => {
  const goal = fold(ANN, [
    [ANN, {}, "hello"],
    [ANN, { "com.wyndlark.goal.status": "done" }, "a mark that is no record"],
    [BOB, { ...status("done"), ...saved("$a") }],
    [ANN, { ...saved("no ID"), ...description("Next mark") }],
    [BOB, { "com.wyndlark.response": { answer: "allow" } }, "an answer to a card"],
  ]);
  expect(goal).toMatchObject({ messages: 2, status: "working", saved: [], ignored: ["$4"], description: "Next mark" });
});

// Both replies have time 5 and stand in the wrong order. Sorted by ID, $a sets "done" first and $b
// then sets "dropped", which stays.
test("events of one moment count in the order of their IDs", () => {
  const at = (id: string, value: string): GoalEventInput => ({ content: status(value), sender: ANN, ts: 5, id });
  const replies = [at("$b", "dropped"), at("$a", "done")];
  expect(foldGoal(ROOT, started(ANN), replies, { ownerOf })?.status).toBe("dropped");
});

// 20,000 messages are saved singly, then 19,999 links join them from the newest end back to $0.
// Walking the whole chain at each link would take about 200 million steps, which the time limit is
// there to notice.
test("a long chain of versions takes no longer than as many single messages", () => {
  const count = 20_000;
  const first: Reply[] = Array.from({ length: count }, (_, index) => [ANN, saved(`$${index}`)]);
  const links: Reply[] = Array.from({ length: count - 1 }, (_, index) => {
    const newer = count - 1 - index;
    return [ANN, saved(`$${newer}`, `$${newer - 1}`)];
  });
  const start = performance.now();
  expect(fold(ANN, [...first, ...links]).saved).toHaveLength(1);
  expect(performance.now() - start).toBeLessThan(4000);
});
