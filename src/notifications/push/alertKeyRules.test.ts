/*
 * Checks the choice and the bookkeeping of room keys with small limits in place of the default, so
 * that a handful of sessions is enough to overflow them.
 */
import { expect, test } from "vitest";
import { type HandedAlertKeys, pickAlertKeys, rememberHandedKeys } from "./alertKeyRules.ts";

const key = (id: string, text = id) => ({ session_id: id, room_id: "!r", key: text });
/**
 * The key text equals the ID, as in key() by default, so these sessions count as unchanged.
 */
const handed = (...ids: string[]): HandedAlertKeys => new Map(ids.map((id) => [id, { roomId: "!r", key: id }]));

test.each<[string, HandedAlertKeys, string[]]>([
  ["the least recently used first", handed(), ["a", "c", "b"]],
  ["not what the phone has, nor older keys in its place", handed("b", "c"), ["a"]],
  ["a key that changed", new Map([...handed("a", "c"), ["b", { roomId: "!r", key: "old" }]]), ["b"]],
])("hands over %s", (_, given, expected) => {
  const lastUsed = new Map([
    ["b", 30],
    ["c", 20],
    ["a", 10],
    ["old", 5],
  ]);
  const keys = ["never", "old", "a", "b", "c"].map((id) => key(id));
  // With a limit of 3, b (30), c (20) and a (10) are looked at; "old" (5) and "never" (-1) fall
  // out before the handed ones are filtered. So with b and c handed, a alone is left.
  expect(pickAlertKeys(keys, lastUsed, given, 3).map(({ session_id }) => session_id)).toEqual(expected);
});

test("among sessions never seen, those later in the export count as newer", () => {
  expect(pickAlertKeys([key("a"), key("b"), key("c")], new Map(), handed(), 2)).toEqual([key("b"), key("c")]);
});

test("remembers the newest keys only, each at its last hand-over", () => {
  const known = handed("a", "b", "c");
  // Handing a over again moves it behind c, and d follows: b, c, a, d. That is one too many, so b
  // goes.
  rememberHandedKeys(known, [key("a"), key("d")], 3);
  expect([...known.keys()]).toEqual(["c", "a", "d"]);
});
