/*
 * Checks how parseFolders treats damaged records: each row has a label, the stored value of
 * folders and the list expected from it.
 */
import { expect, test } from "vitest";
import { parseFolders } from "./chatFolders.ts";

/**
 * Rows expect it back unchanged, so it must already be in parsed form, with a trimmed name and an
 * array of rooms.
 */
const work = { id: "a", name: "Work", rooms: [] };

test.each<[string, unknown, unknown[]]>([
  ["no list", { a: work }, []],
  ["entries that are none", [null, 7, [], { id: "", name: "A" }, { id: "b", name: " " }, { id: "c", name: {} }], []],
  ["an ID twice", [work, { id: "a", name: "Home" }], [work]],
  ["rooms that are no list", [{ ...work, rooms: "!a", colour: "red" }], [work]],
  ["odd rooms", [{ id: "a", name: " Work ", rooms: ["!a", "!a", 7, "!b"] }], [{ ...work, rooms: ["!a", "!b"] }]],
  ["a long name", [{ ...work, name: "x".repeat(50) }], [{ ...work, name: "x".repeat(40) }]],
])("stored folders with %s", (_, folders, read) => {
  expect(parseFolders({ folders })).toEqual(read);
});
