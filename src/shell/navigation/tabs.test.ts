/*
 * Checks where a press on a tab leads and which parts of a location are remembered.
 */
import { expect, test } from "vitest";
import { locationToRemember, tabTarget } from "./tabs.ts";

// A row holds the current path, the remembered location and the target, where undefined means that
// the press leads nowhere.
test.each([
  ["/chats/!a", undefined, "/chats"],
  ["/chats", "/chats/!a", undefined],
  ["/settings/language", "/chats/!a?x=1", "/chats/!a?x=1"],
  ["/settings/language", undefined, "/chats"],
])("from %s, with %s remembered, the chats tab leads to %s", (path, remembered, target) => {
  expect(tabTarget("chats", path, remembered)).toBe(target);
});

test("the event that a chat was opened at isn't remembered", () => {
  expect(locationToRemember("/chats/!a", "?event=$e&thread=$t")).toBe("/chats/!a");
  expect(locationToRemember("/chats/!a", "?event=$e&q=1")).toBe("/chats/!a?q=1");
});
