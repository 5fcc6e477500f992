/*
 * Runs changeOfForm through a table: each row has a name, the topic, the typed fields and the
 * expected update, where undefined means that nothing can or need be sent.
 */
import { expect, test } from "vitest";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { changeOfForm, type TopicForm } from "./topicForm.ts";

const copy: TopicRecord = { rootId: "$a", title: "Copy", status: "working", by: "@bo:x", at: 1 };
/**
 * Already needs somebody, so that a row can change the person while the status stays the same.
 */
const asked: TopicRecord = { ...copy, status: "needs", needs: "@ann:x" };

// Titles are compared after trimming, so " Copy " equals "Copy" and gives nothing. A note alone
// takes the unchanged status "working" along.
test.each<[string, TopicRecord | undefined, Partial<TopicForm>, object | undefined]>([
  ["nothing", copy, {}, undefined],
  ["the same title between blanks", copy, { title: " Copy " }, undefined],
  ["no title any more", copy, { title: " " }, undefined],
  ["a title", copy, { title: "Texts" }, { title: "Texts" }],
  ["a status", copy, { status: "done" }, { status: "done" }],
  ["a note alone", copy, { note: " half way " }, { status: "working", note: "half way" }],
  ["needing nobody yet", copy, { status: "needs", title: "Texts" }, undefined],
  ["needing somebody", copy, { status: "needs", needs: "@ann:x" }, { status: "needs", needs: "@ann:x" }],
  ["needing the same person", asked, { needs: "@ann:x" }, undefined],
  ["needing another person", asked, { needs: "@bo:x" }, { status: "needs", needs: "@bo:x" }],
  ["a thread without a title", undefined, { title: " ", status: "done", note: "x" }, undefined],
  ["a thread with a title", undefined, { title: "Copy" }, { title: "Copy", status: "open" }],
])("the status sheet with %s", (_, topic, typed, change) => {
  expect(changeOfForm(topic, typed)).toEqual(change);
});
