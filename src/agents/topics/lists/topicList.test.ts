/*
 * Pins down the rules for members' topic lists: how several are merged, how much of one fits into
 * an event, what is dropped when one is read, and how a change goes into the user's own. Small
 * builders make valid topics, so that each case names only what differs.
 */
import { expect, test } from "vitest";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import type { TopicUpdate } from "../../../model/topics/topicUpdate.ts";
import {
  applyTopicChange,
  buildTopicListContent,
  mergeTopicLists,
  parseListedTopic,
  parseTopicListContent,
  readTopicListEventId,
} from "./topicList.ts";

const topic = (rootId: string, at = 1, more: Partial<TopicRecord> = {}): TopicRecord => ({
  rootId,
  title: "T",
  status: "open",
  by: "@a:s",
  at,
  ...more,
});
/**
 * The index is the time too, so the array runs from the oldest to the newest.
 */
const topics = (count: number, title: string) =>
  Array.from({ length: count }, (_, index) => topic(`$${index}`, index, { title }));

test("a merge keeps each topic's last change, whatever order the lists come in", () => {
  const lists = [
    [topic("$1", 1), topic("$2", 5, { by: "@b:s" }), topic("$3", 3)],
    [topic("$2", 5, { by: "@c:s" }), topic("$1", 2)],
  ];
  const merged = [topic("$2", 5, { by: "@c:s" }), topic("$3", 3), topic("$1", 2)];
  expect(mergeTopicLists(...lists)).toEqual(merged);
  expect(mergeTopicLists(...lists.toReversed())).toEqual(merged);
});

// The Chinese character takes three bytes in UTF-8: 600 titles of 120 make 216,000 bytes, far more
// than the test allows.
test.each([
  ["short titles", topics(600, "T")],
  ["long Chinese titles", topics(600, "港".repeat(120))],
])("a list of %s fits into an event, without its oldest topics", (_name, earlier) => {
  const newest = topic("$new", 1000);
  const content = buildTopicListContent(earlier, newest);
  // Counts bytes, as the length of the string would miss two of three for such a title.
  expect(new TextEncoder().encode(JSON.stringify(content)).length).toBeLessThan(45_000);
  expect(content.topics.length).toBeGreaterThan(60);
  // What is kept has to be an unbroken run from the newest on, with the changed topic first.
  expect(content.topics).toEqual([newest, ...earlier.toReversed()].slice(0, content.topics.length));
  expect(parseTopicListContent(structuredClone(content))).toEqual(content.topics);
});

// Null means that the entry is dropped whole. An object holds what differs from the plain topic
// after reading: optional fields that make no sense vanish without taking the entry along, and a
// title that is too long is cut to 120 characters.
test.each<[string, object, object | null]>([
  ["a title of blanks", { title: "  " }, null],
  ["a status of its own", { status: "lost" }, null],
  ["a root that is no event", { rootId: "__proto__" }, null],
  ["a root too long for one", { rootId: `$${"x".repeat(60_000)}` }, null],
  ["somebody who is no user", { by: "bob" }, null],
  ["a time that is no date", { at: 1e300 }, null],
  ["a time in words", { at: "1" }, null],
  ["people and a note that make no sense", { owner: "bob", on: 7, needs: {}, note: " " }, {}],
  ["a title of 60 KB", { title: "x".repeat(60_000) }, { title: "x".repeat(120) }],
])("an entry with %s", (_name, change, expected) => {
  expect(parseListedTopic({ ...topic("$1"), ...change })).toEqual(expected && { ...topic("$1"), ...expected });
});

test("what is no list reads as an empty one", () => {
  const entries = [topic("$1")];
  for (const content of [null, [], { version: 2, topics: entries }, { version: 1, topics: { 0: entries } }]) {
    expect(parseTopicListContent(content)).toEqual([]);
  }
  // Null and 7 are skipped, and of the 600 topics 500 are left.
  expect(parseTopicListContent({ version: 1, topics: [null, 7, ...topics(600, "T")] })).toHaveLength(500);
  expect([{ list: "$1" }, { list: "x" }, { list: null }, null].map(readTopicListEventId)).toEqual([
    "$1",
    null,
    null,
    null,
  ]);
});

const apply = (change: TopicUpdate, known?: TopicRecord) => applyTopicChange(known, "$1", change, "@me:s", 9);

test("a change as it goes into the user's list", () => {
  // A status alone can't make an entry, as there is no title for it.
  expect(apply({ status: "done" })).toBeNull();
  expect(apply({ title: " New " })).toEqual(topic("$1", 9, { title: "New", by: "@me:s", owner: "@me:s" }));
  // Only a topic that wasn't known gets the user as its owner; a known one without an owner stays
  // so.
  expect(apply({ title: "New" }, topic("$1"))).toEqual(topic("$1", 9, { title: "New", by: "@me:s" }));
  const needs = topic("$1", 1, { status: "needs", needs: "@a:s", note: "n", owner: "@o:s" });
  const mine = { by: "@me:s", at: 9 };
  // A new owner leaves the status, the person needed and the note as they were.
  expect(apply({ owner: "@x:s" }, needs)).toEqual({ ...needs, ...mine, owner: "@x:s" });
  // A new status drops the person needed and the note of the old one, and "working" puts the user
  // into on; the owner stays.
  expect(apply({ status: "working" }, needs)).toEqual(
    topic("$1", 9, { ...mine, status: "working", on: "@me:s", owner: "@o:s" }),
  );
});
