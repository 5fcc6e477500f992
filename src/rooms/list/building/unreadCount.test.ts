import { type IPushRules, type MatrixClient, MatrixEvent, type Room } from "matrix-js-sdk";
import { expect, onTestFinished, test, vi } from "vitest";
import { noteServerCounts } from "../../../app/client/roomStore/serverCounts.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { pause } from "../../../app/waiting/pause.ts";
import {
  deletion,
  edit,
  event,
  ME,
  type RawEvent,
  relating,
  testRoom,
  text,
  texts,
} from "../../../model/rooms/testRoom.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { followTouches } from "../../../model/rooms/touchedRooms.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { loadPendingReads } from "../../readState/pendingReads.ts";
import { noteChatSeen, noteThreadSeen } from "../../readState/noteSeen.ts";
import { loadMissingUnread } from "./missingUnread.ts";
import { rebuildChatList } from "./rebuildChatList.ts";
import { unreadCountOf, unreadMentions } from "./unreadCount.ts";
import { watchRooms } from "./watchRooms.ts";

const CY = "@cy:server";
const mine = { sender: ME };
const ofCy = { sender: CY };
const mention = { "m.mentions": { user_ids: [ME] } };
const inThread = relating("m.thread", 1);
const reply = (at: number, content = {}) => text(at, "Aye", { ...inThread, ...content });
const joined = { membership: "join", displayname: "Me" };

const ruleFor = (id: string, condition: object, actions: unknown[]) => ({
  rule_id: id,
  conditions: [condition],
  actions,
  default: true,
  enabled: true,
});
const MENTION = { kind: "event_property_contains", key: "content.m\\.mentions.user_ids", value: ME };
const RULES = {
  global: {
    override: [ruleFor(".m.rule.is_user_mention", MENTION, ["notify", { set_tweak: "highlight" }])],
    underride: [
      ruleFor(".m.rule.message", { kind: "event_match", key: "type", pattern: "m.room.message" }, ["notify"]),
    ],
  },
} as unknown as IPushRules;

interface Server {
  /** What it counts outside of threads, how much of that names the user, and how many replies to the event "$1". */
  counts?: [messages: number, highlights?: number, replies?: number];
  /** The number of the event that the user's receipt stands at. */
  readUpTo?: number;
  history?: RawEvent[];
}

/** A group in which the user has blocked Cy, and whose threads they have looked into long ago. */
async function group(events: RawEvent[], { counts = [0], readUpTo, history }: Server) {
  const { room, arrive, requests, roomId } = testRoom(history);
  const [messages, highlights, replies] = counts;
  const { client } = room;
  client.clientRunning = true;
  client.setPushRules(RULES);
  const blocked = { ignored_users: { [CY]: {} } };
  client.store.storeAccountDataEvents([new MatrixEvent({ type: "m.ignored_user_list", content: blocked })]);
  room.addAccountData([new MatrixEvent({ type: "com.wyndlark.threads_read", content: { since: 1 } })]);
  room.currentState.setJoinedMemberCount(3);
  if (readUpTo !== undefined) readTo(room, readUpTo);
  const thread = { $1: { notification_count: replies, highlight_count: 0 } };
  const unread = {
    unread_notifications: { notification_count: messages, highlight_count: highlights },
    unread_thread_notifications: replies ? thread : {},
  };
  noteServerCounts({ [roomId]: unread } as never);
  await arrive(...events);
  const shown = () => `${unreadCountOf(client, room)}${unreadMentions(client, room).mentionsMe ? " @" : ""}`;
  return { client, room, requests, shown, arrive };
}

function readTo(room: Room, number: number, thread?: string): void {
  const receipt = { [`$${number}`]: { "m.read": { [ME]: { ts: number, thread_id: thread } } } };
  room.addReceipt(new MatrixEvent({ type: "m.receipt", content: receipt }));
}

async function lookInto(client: MatrixClient, room: Room): Promise<void> {
  const look = () => loadMissingUnread(client, room, unreadCountOf(client, room));
  const stop = followTouches(look);
  look();
  look();
  // Long enough for a second look.
  await pause(200);
  stop();
}

test.each<[string, string, RawEvent[], Server?]>([
  ["what came after the receipt", "2", texts(1, 3), { readUpTo: 1, counts: [9] }],
  ["what came after the user's own words", "1", [text(1), text(2, "Hi", {}, mine), text(3)], {}],
  [
    "a new name says nothing of reading",
    "2 @",
    [
      text(1),
      text(2, "", mention),
      text(3),
      event(4, "m.room.member", joined, { ...mine, state_key: ME, unsigned: { prev_content: joined } }),
    ],
    { readUpTo: 1 },
  ],
  [
    "nor does an answer to a card",
    "2",
    [...texts(1, 3), text(4, "yes", { "com.wyndlark.response": {} }, mine)],
    { readUpTo: 1 },
  ],
  [
    "nor a reaction",
    "2",
    [...texts(1, 3), event(4, "m.reaction", relating("m.annotation", 3, "👍"), mine)],
    { readUpTo: 1 },
  ],
  ["nor a reply in a thread", "2", [...texts(1, 3), text(4, "Aye", inThread, mine)], { readUpTo: 1 }],
  [
    "nor a file with its text, which can have been on its way for long",
    "2",
    [
      ...texts(1, 3),
      text(4, "boats.jpg", { msgtype: "m.image" }, mine),
      text(5, "These?", { "com.wyndlark.batch": { id: "a", index: 1, count: 2 } }, mine),
    ],
    { readUpTo: 1 },
  ],
  ["nor an own edit", "1", [text(1, "Hi", {}, mine), text(2), edit(3, 1, "Ho", mine)], {}],
  [
    "who has joined needn't read what came before",
    "1",
    [text(1), event(2, "m.room.member", joined, { ...mine, state_key: ME }), text(3)],
    {},
  ],
  [
    "edits, answers, deleted messages and changes of the room",
    "1",
    [
      ...texts(1, 3),
      edit(4, 3, "New"),
      text(5, "no", { "com.wyndlark.response": {} }),
      deletion(6, 2),
      event(7, "m.room.topic", {}, { state_key: "" }),
    ],
    { readUpTo: 1, counts: [5] },
  ],
  [
    "a blocked person",
    "1",
    [text(1), text(2), text(3, "", mention, ofCy), text(4, "", inThread, ofCy)],
    { readUpTo: 1, counts: [2, 1, 1] },
  ],
  [
    "the thread of a topic that was done, and then deleted",
    "1",
    [
      text(1, "Mine", {}, mine),
      reply(2),
      text(3, "", { ...inThread, "com.wyndlark.topic_update": { title: "Plan", status: "done" } }, mine),
      deletion(4, 1),
    ],
    { readUpTo: 4 },
  ],
  [
    "other people's thread",
    "1",
    [...texts(1, 2), ...[3, 4, 5].map((at) => text(at, "Aye", inThread))],
    { readUpTo: 1, counts: [1, 0, 3] },
  ],
  [
    "a reply whose sender knows that the user follows the thread",
    "1",
    [text(5, "Aye", { ...inThread, wyndlark_thread_for: ME })],
    { readUpTo: 4 },
  ],
  ["what isn't loaded, by the server's word", "40 @", texts(31, 50), { readUpTo: 10, counts: [40, 1] }],
  [
    "which has counted a blocked person too",
    "38",
    [...texts(31, 48), text(49, "", mention, ofCy), text(50, "", {}, ofCy)],
    { readUpTo: 10, counts: [40, 1] },
  ],
  [
    "own words that came later than the receipt",
    "1",
    [...texts(31, 48), text(49, "Hi", {}, mine), text(50)],
    { readUpTo: 10, counts: [39] },
  ],
  [
    "a room that was never read, of which the server forgets the beginning with a new name",
    "2",
    texts(2, 3),
    { counts: [1] },
  ],
  [
    "a receipt at a message that can't be had any more",
    "0",
    [text(31, "Hi", {}, mine), text(32)],
    { readUpTo: 33, counts: [0] },
  ],
])("unread: %s", async (_name, expected, events, server = {}) => {
  expect(await group(events, server).then(({ shown }) => shown())).toBe(expected);
});

test("what is found out about a topic later changes the chat list too", async () => {
  const { client, room, arrive } = await group([text(1, "Mine", {}, mine)], { readUpTo: 1 });
  room.updateMyMembership("join");
  onTestFinished(watchRooms(client));
  const listed = () => useRoomsStore.getState().rooms[room.roomId]?.unreadCount;
  await arrive(reply(2));
  rebuildChatList(client, "all");
  expect(listed()).toBe(1);
  const topic = { rootId: "$1", title: "Plan", status: "done", owner: ME } as TopicRecord;
  useTopicsStore.getState().set(room.roomId, "$1", topic);
  await vi.waitFor(() => expect(listed()).toBe(0));
});

test.each<[string, string, RawEvent[], Server]>([
  ["at hand", "2", texts(1, 3), { readUpTo: 1 }],
  ["also further back", "40", texts(31, 50), { readUpTo: 10, counts: [40] }],
])("what a mute silences counts no more: %s", async (_name, expected, events, server) => {
  const { client, room, shown } = await group(events, server);
  expect(shown()).toBe(expected);
  const mute = { rule_id: room.roomId, actions: ["dont_notify"], default: false, enabled: true };
  client.setPushRules({ global: { ...RULES.global, room: [mute] } } as IPushRules);
  expect(shown()).toBe("0");
});

test("once a chat is no longer muted, what came meanwhile counts, though the server leaves it out", async () => {
  const history = texts(1, 50);
  const { client, room, requests, shown } = await group(history.slice(-20), { readUpTo: 10, counts: [3], history });
  room.getLiveTimeline().setPaginationToken("30", "b" as never);
  expect(shown()).toBe("20");
  await lookInto(client, room);
  expect(shown()).toBe("40");
  expect(requests).toEqual(["messages 50"]);
});

test("what was deleted makes the server's count doubtful, until the rest is at hand", async () => {
  const history = [...texts(1, 38), edit(39, 38, "New"), deletion(40, 39)];
  const { client, room, shown } = await group(history.slice(-20), { readUpTo: 10, counts: [28], history });
  room.getLiveTimeline().setPaginationToken("20", "b" as never);
  await lookInto(client, room);
  expect(shown()).toBe("28");
});

test("only where the server counts more than is at hand, the rest is sent for, once", async () => {
  const history = [
    text(1, "Mine", {}, mine),
    text(2),
    reply(3),
    text(4, "", mention),
    reply(5, mention),
    ...texts(6, 40),
  ];
  const news = history.slice(-20);
  const requestsFor = async (server: Server) => {
    const { client, room, requests, shown, arrive } = await group(news, { ...server, history });
    room.getLiveTimeline().setPaginationToken("20", "b" as never);
    await lookInto(client, room);
    return { requests, shown, arrive };
  };
  expect((await requestsFor({ readUpTo: 2, counts: [36] })).requests).toEqual([]);

  const thread = await requestsFor({ readUpTo: 2, counts: [36, 0, 2] });
  expect(thread.requests).toEqual(["relations $1/m.thread", "event $1"]);
  expect(thread.shown()).toBe("38 @");
  await thread.arrive(deletion(41, 5));
  expect(thread.shown()).toBe("37");

  const main = await requestsFor({ readUpTo: 2, counts: [36, 1] });
  expect(main.requests).toEqual(["messages 50"]);
  expect(main.shown()).toBe("38 @");
});

test("replies from before a gap go on counting, but for those that were deleted in it", async () => {
  const said = [text(1, "Mine", {}, mine), reply(2), reply(3, mention)];
  const deleted = event(3, "m.room.message", {}, { unsigned: { redacted_because: deletion(20, 3) as never } });
  const server: Server = { readUpTo: 1, counts: [2, 0, 1], history: [said[0]!, said[1]!, deleted] };
  const { client, room, requests, shown, arrive } = await group(said, server);
  room.resetLiveTimeline("30", "3");
  await arrive(...texts(31, 32));
  expect(shown()).toBe("4 @");

  await lookInto(client, room);
  expect(shown()).toBe("3");
  expect(requests).toEqual(["relations $1/m.thread", "event $1", "event $3"]);
});

test("a thread that the user has taken on in a gap counts, though all that is unread there came before", async () => {
  const said = [text(1, "Plan", { "com.wyndlark.topic": { title: "Plan" } }), reply(2)];
  const takenOn = text(3, "Mine now", { ...inThread, "com.wyndlark.topic_update": { owner: ME } }, mine);
  const { client, room, shown, arrive } = await group(said, {
    readUpTo: 1,
    counts: [2, 0, 1],
    history: [...said, takenOn],
  });
  room.resetLiveTimeline("30", "3");
  await arrive(...texts(31, 32));
  expect(shown()).toBe("2");
  await lookInto(client, room);
  expect(shown()).toBe("3");
});

test("what was unread in a thread before the user wrote there elsewhere counts, though the server has forgotten it", async () => {
  const history = [text(1), reply(2, mention), ...texts(3, 38), text(39, "Aye", inThread, mine)];
  const { client, room, shown } = await group(history.slice(-10), { readUpTo: 39, history });
  expect(shown()).toBe("0");
  await lookInto(client, room);
  expect(shown()).toBe("1 @");
});

test("so does what was unread there where the words of the user stand before all that is loaded", async () => {
  const mineInThread = text(31, "Aye", inThread, mine);
  const thread = { "m.thread": { count: 2, latest_event: mineInThread } };
  const root = text(1, "Plan", {}, { unsigned: { "m.relations": thread } });
  const history = [root, reply(2, mention), ...texts(3, 30), mineInThread, ...texts(32, 60)];
  const { client, room, shown, requests } = await group(history.slice(-10), { readUpTo: 30, history });
  readTo(room, 59, "main");
  expect(shown()).toBe("1");
  await lookInto(client, room);
  expect(shown()).toBe("2 @");
  expect(requests).toEqual(["threads 50", "relations $1/m.thread", "event $1"]);
});

test("with a topic whose beginning was sent for, its end is deleted too", async () => {
  const done = { ...inThread, "com.wyndlark.topic_update": { title: "Plan", status: "done" } };
  const history = [text(1, "Mine", {}, mine), text(2, "", done, mine), reply(3), ...texts(4, 40)];
  const server: Server = { readUpTo: 40, counts: [0, 0, 1], history };
  const { client, room, shown, arrive } = await group(texts(31, 40), server);
  await lookInto(client, room);
  expect(shown()).toBe("0");
  await arrive(deletion(41, 1));
  expect(shown()).toBe("1");
});

test("a change in a topic that was deleted before asks for nobody, though its thread is still listed", async () => {
  const needed = text(2, "", { ...inThread, "com.wyndlark.topic_update": { status: "needs", needs: ME } });
  const deleted = event(1, "m.room.message", {}, { unsigned: { redacted_because: deletion(3, 1) as never } });
  const server: Server = { readUpTo: 40, counts: [0, 0, 1], history: [deleted, needed, ...texts(4, 40)] };
  const { client, room, shown } = await group(texts(31, 40), server);
  const rootMessage = { sender: ME, body: "Thread", timestamp: 1 };
  const thread = { rootEventId: "$1", roomId: room.roomId, rootMessage, replyCount: 1, participants: [ME] };
  useThreadsStore.getState().addThread(room.roomId, thread);
  await lookInto(client, room);
  expect(shown()).toBe("0");
});

test("a receipt leaves out the threads for as long as nobody knows whether they wait for the user", async () => {
  const server: Server = { readUpTo: 1, counts: [2, 0, 1], history: [text(1), reply(2)] };
  const { client, room, arrive } = await group(texts(31, 32), server);
  const send = vi.spyOn(client, "sendReceipt").mockResolvedValue({});
  noteChatSeen(room);
  await vi.waitFor(() => expect(send.mock.lastCall?.[2]).toEqual({ thread_id: "main" }));
  await lookInto(client, room);
  await arrive(text(33));
  noteChatSeen(room);
  await vi.waitFor(() => expect(send.mock.lastCall?.[2]).toEqual({}));
});

test("what was read without a line counts no more, unlike its threads and what has come since", async () => {
  useSessionStore.setState({ userId: ME });
  const history = [text(1, "Mine", {}, mine), text(2), reply(3), text(4, "", mention)];
  const { client, room, arrive } = await group(history, { readUpTo: 1 });
  const told: unknown[] = [];
  let hasLine = false;
  vi.spyOn(client, "sendReceipt").mockImplementation(async (event) => {
    if (!hasLine) throw new Error("Offline");
    told.push(event.getId());
    return {};
  });
  const shown = () => {
    const pending = loadPendingReads(ME)[room.roomId];
    const { mentionsMe } = unreadMentions(client, room, undefined, pending);
    return `${unreadCountOf(client, room, pending)}${mentionsMe ? " @" : ""}`;
  };
  expect(shown()).toBe("3 @");
  noteChatSeen(room);
  // Further up again: what comes after it stays read.
  noteChatSeen(room, "$2");
  await arrive(text(5));
  expect(shown()).toBe("2");
  noteThreadSeen(room.roomId, "$1", 3);
  expect(shown()).toBe("1");

  // After an absence, the client has let go of what it held.
  room.resetLiveTimeline("5", null);
  await arrive(text(6));
  hasLine = true;
  await vi.waitFor(() => expect(told).toEqual(["$4"]), 5000);
  readTo(room, 4);
  unreadCountOf(client, room, loadPendingReads(ME)[room.roomId]);
  expect(loadPendingReads(ME)[room.roomId]).toBeUndefined();
});

test("a chat that was marked as read counts new replies, though the server has heard of only half of it", async () => {
  const history = [text(1, "Mine", {}, mine), text(2), reply(3, mention)];
  const { client, room, arrive } = await group(history, { readUpTo: 1 });
  const pending = { target: "$2", readUpTo: 3, start: "now" };
  expect(unreadCountOf(client, room, pending)).toBe(0);
  readTo(room, 2);
  await arrive(reply(4));
  expect(unreadCountOf(client, room, pending)).toBe(1);
  expect(unreadMentions(client, room, undefined, pending).mentionsMe).toBe(false);
});

test("what another device has read further holds, however much has come since", async () => {
  const { client, room } = await group(texts(81, 100), { readUpTo: 50, counts: [50] });
  const pending = { target: "$10", readUpTo: 10, seen: {}, sent: true, start: "earlier" };
  expect(unreadCountOf(client, room, pending)).toBe(50);
});
