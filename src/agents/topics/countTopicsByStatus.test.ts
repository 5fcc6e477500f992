/*
 * Counts five topics for one user: the one that needs somebody else lands among the open ones,
 * which makes 2 of them.
 */
import { expect, test } from "vitest";
import type { TopicRecord } from "../../model/topics/foldTopic.ts";
import { countTopicsByStatus } from "./countTopicsByStatus.ts";

test("topics are counted once, finished ones not at all", () => {
  const topics: Pick<TopicRecord, "status" | "needs">[] = [
    { status: "needs", needs: "@me:s" },
    { status: "needs", needs: "@a:s" },
    { status: "open" },
    { status: "working" },
    { status: "done" },
  ];
  expect(countTopicsByStatus(topics, "@me:s")).toEqual({ needsYou: 1, working: 1, open: 2 });
});
