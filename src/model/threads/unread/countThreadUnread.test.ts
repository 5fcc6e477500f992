import { ConditionKind, createClient, type IPushRules, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { countThreadUnread } from "./countThreadUnread.ts";

const ME = "@me:x";
const HOUR = 3_600_000;
const NOW = Date.now();

interface Reply {
  sender?: string;
  ago?: number;
  content?: object;
  /** What an edit has made of it. */
  edited?: object;
}

interface Case {
  rootSender?: string;
  members?: number;
  replies?: Reply[];
  account?: Record<string, object>;
  marks?: Record<string, object>;
  /** The push rule that silences the group. */
  mute?: Partial<IPushRules["global"]>;
}

const records = (all: Record<string, object>) =>
  Object.entries(all).map(([type, content]) => new MatrixEvent({ type, content }));

/** One thread in a group, with a new reply of somebody else after the given ones. */
async function threadOf({
  rootSender = "@ann:x",
  members = 3,
  replies = [],
  account = {},
  marks = {},
  mute = {},
}: Case) {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  client.pushRules = { global: mute };
  const room = new Room("!a:x", client, ME);
  room.currentState.setJoinedMemberCount(members);
  client.store.storeAccountDataEvents(records(account));
  room.addAccountData(records({ "com.wyndlark.threads_read": { since: NOW - 20 * HOUR }, ...marks }));
  const message = (id: string, sender: string, ago: number, content: object) =>
    new MatrixEvent({
      event_id: id,
      room_id: "!a:x",
      type: "m.room.message",
      sender,
      origin_server_ts: NOW - ago,
      content,
    });
  const relation = { "m.relates_to": { rel_type: "m.thread", event_id: "$root" } };
  const events = [...replies, {}].map(({ sender = "@bo:x", ago = 0, content }: Reply, index) =>
    message(`$${index}`, sender, ago, { body: "reply", ...relation, ...content }),
  );
  const root = message("$root", rootSender, 30 * HOUR, { body: "root", "com.wyndlark.topic": { title: "Plan" } });
  await room.addLiveEvents([root, ...events], { addToState: false });
  for (const [index, { edited }] of replies.entries()) {
    if (edited) events[index]?.makeReplaced(message("$edit", "@bo:x", 0, { "m.new_content": edited }));
  }
  return { client, room };
}

const follows = (choice: string) => ({ "im.wyndlark.thread_follows": { $root: choice } });
const mention = { content: { "m.mentions": { user_ids: [ME] } } };
const update = (change: object) => ({ ago: HOUR, content: { "com.wyndlark.topic_update": change } });
const silent = { rule_id: "!a:x", actions: [], default: false, enabled: true };
const ofRoom = { kind: ConditionKind.EventMatch, key: "room_id", pattern: "!a:x" } as const;
const handOver = update({ owner: ME }).content;

test.each<[string, number, Case]>([
  ["other people's thread", 0, {}],
  ["a chat of two", 1, { members: 2 }],
  ["my own root", 1, { rootSender: ME }],
  ["my root, unfollowed", 0, { rootSender: ME, account: follows("off") }],
  ["a thread that I chose", 1, { account: follows("on") }],
  ["a group set to all messages", 1, { account: { "im.wyndlark.all_chats": { rooms: ["!a:x"] } } }],
  ["my reply of 11 hours ago", 1, { replies: [{ sender: ME, ago: 11 * HOUR }] }],
  ["my reply of 13 hours ago", 0, { replies: [{ sender: ME, ago: 13 * HOUR }] }],
  [
    "an answer 8 hours after my reply, and one after 13 hours",
    1,
    { replies: [{ sender: ME, ago: 13 * HOUR }, { ago: 5 * HOUR }] },
  ],
  ["a mention of me in a muted group", 1, { replies: [mention], mute: { room: [silent] } }],
  [
    "one in a group that another app has silenced whole",
    0,
    { replies: [mention], mute: { override: [{ ...silent, conditions: [ofRoom] }] } },
  ],
  ["a mention of me", 2, { replies: [mention] }],
  ["a topic handed to me", 2, { replies: [update({ owner: ME })] }],
  ["a routine change of my topic", 1, { rootSender: ME, replies: [update({ status: "working" })] }],
  ["a change edited to hand me the topic", 1, { replies: [{ ...update({ status: "open" }), edited: handOver }] }],
  ["a done topic", 1, { rootSender: ME, replies: [update({ status: "done" }), mention] }],
  ["replies before the first look", 1, { rootSender: ME, replies: [{ ago: 21 * HOUR }] }],
  ["a room never looked into", 0, { rootSender: ME, marks: { "com.wyndlark.threads_read": { since: "long" } } }],
  [
    "the thread's mark",
    1,
    { members: 2, replies: [{ ago: HOUR }], marks: { "com.wyndlark.thread_read.$root": { ts: NOW - HOUR } } },
  ],
  [
    "an older app's mark",
    0,
    { members: 2, marks: { "com.wyndlark.threads_read": { since: 1, read: { $root: NOW } } } },
  ],
])("%s: %i unread", async (_name, expected, given) => {
  const { client, room } = await threadOf(given);
  expect(countThreadUnread(client, room).get("$root") ?? 0).toBe(expected);
});
