import { describe, expect, test } from "vitest";
import { foldTopic, type TopicEventInput } from "./foldTopic.ts";
import { TOPIC_CONTENT_KEY, TOPIC_UPDATE_CONTENT_KEY } from "./topicContent.ts";
import { buildTopicUpdate } from "./topicUpdate.ts";

const ROOT = "$root";
const root = (title?: string): TopicEventInput => ({
  content: title ? { [TOPIC_CONTENT_KEY]: { title } } : { body: "plain" },
  sender: "@root:s",
  ts: 1,
  id: ROOT,
});
const update = (sender: string, ts: number, change: unknown, id = `$${ts}`): TopicEventInput => ({
  content: { [TOPIC_UPDATE_CONTENT_KEY]: change },
  sender,
  ts,
  id,
});

const started = { rootId: ROOT, title: "T", status: "open", by: "@root:s", at: 1, owner: "@root:s" };

test.each<[string, TopicEventInput | undefined, TopicEventInput[], object | null]>([
  ["a plain thread", root(), [update("@a:s", 2, { status: "done" })], null],
  ["a root with a title", root("T"), [], started],
  [
    "a thread that gets its title later, with what was set before",
    root(),
    [update("@b:s", 3, { title: "T" }), update("@a:s", 2, { status: "working" })],
    { ...started, status: "working", on: "@a:s", by: "@b:s", at: 3 },
  ],
  [
    "a new status, which takes away what belonged to the old one",
    root("T"),
    [update("@a:s", 2, { status: "needs", needs: "@x:s", note: "help" }), update("@b:s", 3, { status: "done" })],
    { ...started, status: "done", by: "@b:s", at: 3 },
  ],
  [
    "a new owner, who takes nothing away",
    root("T"),
    [update("@a:s", 2, { status: "working", note: "soon" }), update("@b:s", 3, { owner: "@x:s" })],
    { ...started, status: "working", on: "@a:s", note: "soon", owner: "@x:s", by: "@b:s", at: 3 },
  ],
  [
    "updates at the same time, by their IDs",
    root("T"),
    [update("@b:s", 2, { title: "B" }, "$b"), update("@a:s", 2, { title: "A" }, "$a")],
    { ...started, title: "B", by: "@b:s", at: 2 },
  ],
  [
    "updates that make no sense",
    root("T"),
    [
      update("@a:s", 2, { status: "needs" }),
      update("@a:s", 3, { status: "lost", owner: "nobody", note: "n" }),
      update("@a:s", 4, "text"),
    ],
    started,
  ],
  [
    "a thread whose root is gone",
    undefined,
    [update("@a:s", 2, { title: "T" })],
    { ...started, owner: "@a:s", by: "@a:s", at: 2 },
  ],
])("folds %s", (_, start, updates, expected) => {
  const topic = foldTopic(ROOT, start, updates);
  if (expected) expect(topic).toStrictEqual(expected);
  else expect(topic).toBeNull();
});

describe("an update", () => {
  test.each([
    [
      { title: "Ship it", status: "needs" as const, needs: "@ann:s", owner: "@ann:s", note: "today" },
      'Titled "Ship it" · Set Needs Ann · Owner Ann · today',
      ["@ann:s"],
    ],
    [{ status: "working" as const }, "Set Working", undefined],
    [{ owner: "@ann:s" }, "Owner Ann", ["@ann:s"]],
  ])("reads well in the room", (change, body, mentions) => {
    const content = buildTopicUpdate(change, { needs: "Ann", owner: "Ann" });
    expect(content.body).toBe(body);
    expect(content["m.mentions"]).toEqual(mentions && { user_ids: mentions });
  });

  test("has to change something, and to say who is needed", () => {
    expect(() => buildTopicUpdate({ note: "only" })).toThrow("Nothing to change.");
    expect(() => buildTopicUpdate({ status: "needs", needs: " " })).toThrow("Needs you names who it needs.");
  });
});
