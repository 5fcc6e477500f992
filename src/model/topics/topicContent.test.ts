import { describe, expect, test } from "vitest";
import {
  buildTopicStart,
  clampTopicText,
  isRoutineTopicUpdate,
  keepTopicKeys,
  TOPIC_CONTENT_KEY,
  TOPIC_UPDATE_CONTENT_KEY,
} from "./topicContent.ts";

test.each([
  [" a \n\t b ", "a b"],
  ["   ", undefined],
  [7, undefined],
  ["x".repeat(120), "x".repeat(120)],
  ["x".repeat(130), `${"x".repeat(119)}…`],
  [`${"x".repeat(118)}😀😀`, `${"x".repeat(118)}…`],
])("clamps %j", (value, expected) => {
  expect(clampTopicText(value, 120)).toBe(expected);
});

test("a topic starts with its title, and the first message if there is one", () => {
  expect(buildTopicStart("Plan", "  ")).toEqual({
    msgtype: "m.text",
    body: "Plan",
    [TOPIC_CONTENT_KEY]: { title: "Plan" },
  });
  expect(buildTopicStart(" Plan ", " now ").body).toBe("Plan\n\nnow");
  expect(() => buildTopicStart(" ", "text")).toThrow("A topic needs a title.");
});

describe("an edit", () => {
  const first = { body: "old", [TOPIC_CONTENT_KEY]: { title: "T" } };

  test("keeps the topic's mark, or brings its own", () => {
    expect(keepTopicKeys({ body: "new" }, first)).toEqual({ body: "new", [TOPIC_CONTENT_KEY]: { title: "T" } });
    const renamed = { body: "new", [TOPIC_CONTENT_KEY]: { title: "U" } };
    expect(keepTopicKeys(renamed, first)).toBe(renamed);
  });
});

test.each<[string, unknown, boolean]>([
  ["none", undefined, false],
  ["a title", { title: "T" }, true],
  ["me as the owner", { owner: "@me:s" }, false],
  ["someone else as the owner", { owner: "@a:s" }, true],
  ["needs me", { status: "needs", needs: " @me:s " }, false],
  ["needs someone else", { status: "needs", needs: "@a:s" }, true],
])("a topic update with %s is routine: %s", (_, update, expected) => {
  expect(isRoutineTopicUpdate({ [TOPIC_UPDATE_CONTENT_KEY]: update }, "@me:s")).toBe(expected);
});
