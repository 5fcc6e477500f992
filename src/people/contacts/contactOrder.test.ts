/*
 * Checks both halves of the contacts' index: sorting and grouping names into sections, and jumping
 * from a pointed letter to one that has a section.
 */
import { expect, test } from "vitest";
import { readContactEntry } from "../../model/people/contactEntry.ts";
import { groupContactsByLetter, letterToJumpTo, sortedByName } from "./contactOrder.ts";

test("contacts stand under their first letter, and all that is no letter from A to Z comes last", () => {
  const names = ["zoe", "Émile", "李娜", "7 Hills", "@ben", "Bo", "ßeta", "\u202Ealma", undefined, { bold: true }];
  const entries = names.map((name, place) => readContactEntry(`@m${place}:localhost`, name, undefined));
  const sections = groupContactsByLetter(sortedByName(entries));
  expect(sections.map(({ letter, entries }) => [letter, ...entries.map(({ displayName }) => displayName)])).toEqual([
    ["A", "alma"],
    ["B", "@ben", "Bo"],
    ["M", "@m8:localhost", "@m9:localhost"],
    ["Z", "zoe"],
    ["#", "7 Hills", "Émile", "ßeta", "李娜"],
  ]);
});

test.each([
  ["B", ["B", "M", "#"], "B"],
  ["C", ["B", "M", "#"], "M"],
  ["Z", ["B", "M", "#"], "#"],
  ["#", ["B", "M"], "M"],
])("pointing at %s among %j jumps to %s", (pointed, letters, target) => {
  expect(letterToJumpTo(pointed, letters)).toBe(target);
});
