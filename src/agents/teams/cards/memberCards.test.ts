/*
 * Checks evaluateRoleCards on small hand-made cards: the names and descriptions that new agents
 * get by default, when a set of cards makes a team, and which role already holds an agent. The
 * expected texts are the English ones, so a change to those translations breaks these tests too.
 */
import { expect, test } from "vitest";
import { evaluateRoleCards, type MemberCard } from "./memberCards.ts";

const AGENTS = [{ userId: "@scout:s", name: "Scout" }];

/**
 * The role defaults to the ID, so card("build") is complete by itself. IDs must differ within one
 * list, because numbering, taken names and picked agents tell cards apart by ID.
 */
const card = (id: string, fields: Partial<MemberCard> = {}): MemberCard => ({
  id,
  role: id,
  mode: "create",
  ...fields,
});
const names = (cards: MemberCard[], team: string) => {
  const { newFillOf } = evaluateRoleCards(cards, team, AGENTS);
  return cards.map((each) => newFillOf(each).name);
};

test("agents without a name of their own are called after the team and the role", () => {
  const own = card("m0", { role: "build", fill: { name: "Otto" } });
  // Three cards have the role build, yet the last is numbered 2 and not 3: "Otto" has a name of
  // its own and doesn't count among the earlier default names.
  const cards = [
    card("build"),
    own,
    card("m1", { role: "开发" }),
    card("m2", { role: "build" }),
    card("m3", { role: " " }),
  ];
  expect(names(cards, " Recipe app ")).toEqual([
    "Recipe app Build",
    "Otto",
    "Recipe app 开发",
    "Recipe app Build 2",
    "Recipe app Member",
  ]);
  // A blank team name and an empty role each fall back to their default word.
  expect(names([card("m1", { role: "" })], "  ")).toEqual(["Team Member"]);
  // The names are cut to 80 characters at the cost of the team. 80 letters and " Build" make 86,
  // so 6 letters go and 74 stay; " Build 2" makes 88, so 8 go and 72 stay.
  const long = names([card("build"), card("m1", { role: "build" })], "t".repeat(80));
  expect(long).toEqual([`${"t".repeat(74)} Build`, `${"t".repeat(72)} Build 2`]);
});

test("a description follows the role until the user writes one, also an empty one", () => {
  // The two empty results have different causes: m1 has no role to describe, while m2 has an empty
  // text of its own, which isn't replaced by the default.
  const cards = [card("build"), card("m1", { role: "" }), card("m2", { fill: { description: "" } })];
  const { newFillOf } = evaluateRoleCards(cards, "", []);
  expect(cards.map((each) => newFillOf(each).description)).toEqual([
    "Takes each task, makes the change, and says when it's ready.",
    "",
    "",
  ]);
});

test.each<[string, MemberCard[], boolean]>([
  ["two new agents", [card("build"), card("qa")], true],
  ["nobody", [], false],
  ["a second lead", [card("build"), card("m1", { role: "Lead" })], false],
  ["a member without a role", [card("m1", { role: " " })], false],
  ["an agent without a name", [card("build", { fill: { name: " " } })], false],
  ["two of one name", [card("build", { fill: { name: "Otto" } }), card("qa", { fill: { name: " otto" } })], false],
  ["a chosen agent", [card("qa", { mode: "select", picked: "@scout:s" })], true],
  ["an agent that is gone", [card("qa", { mode: "select", picked: "@gone:s" })], false],
  ["one agent for two roles", ["build", "qa"].map((role) => card(role, { mode: "select", picked: "@scout:s" })), false],
  [
    "a choice that a new agent replaced",
    [card("build", { picked: "@scout:s" }), card("qa", { mode: "select", picked: "@scout:s" })],
    true,
  ],
])("%s: ready %o", (_what, cards, ready) => {
  const pairs = evaluateRoleCards(cards, "Recipe app", AGENTS);
  expect(pairs.cardsReady).toBe(ready);
});

test("a card tells which role has taken an agent", () => {
  const cards = [card("m1", { role: " ", mode: "select", picked: "@scout:s" }), card("qa")];
  // Asks on behalf of a fresh qa card, which is matched by ID. That's why the last case finds
  // nothing: the card that holds the agent there is the asking card itself.
  const roleWith = (cards: MemberCard[]) =>
    evaluateRoleCards(cards, "", AGENTS).pickedElsewhere(card("qa"), "@scout:s");
  expect(roleWith(cards)).toBe("another role");
  expect(roleWith([{ ...cards[0]!, role: "build" }])).toBe("Build");
  expect(roleWith([card("qa", { mode: "select", picked: "@scout:s" })])).toBeUndefined();
});
