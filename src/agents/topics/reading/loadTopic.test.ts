/*
 * Checks that a topic's record in the store ends up right, whatever the server gives, refuses or
 * sends late. The real Matrix client runs against a fake fetch that answers from a plain server
 * object. That object is read at each request, so a test changes it midway to play news, failure
 * or recovery. Events reach the client in two ways, through the server's thread or through the
 * live timeline, and many cases turn on which of them has the event. The topics store is shared by
 * the tests and emptied before each.
 */
import { onlineManager } from "@tanstack/react-query";
import { createClient, type IEvent, KnownMembership, PendingEventOrdering, Room, RoomEvent } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { followThreads } from "../../threads/followThreads.ts";
import { forgetRoomThreads } from "../../threads/roomThreads.ts";
import { listRoomTopicThreads } from "./listRoomTopicThreads.ts";
import { loadTopic } from "./loadTopic.ts";

const ME = "@me:s";
const ROOM = "!a:s";
const ROOT = "$root";
/**
 * What the root and an update to "working" at 50 add up to, so it can be both the record known
 * before and the one expected after.
 */
const working: TopicRecord = { rootId: ROOT, title: "T", status: "working", by: "@a:s", at: 50, on: "@a:s" };

/**
 * The time is also the ID: message(60, …) is "$60", which is how tests name it to load. Two
 * messages with the same time therefore share an ID. `more` comes last, so it can replace the ID,
 * the type or anything else.
 */
const message = (ts: number, content: object, more: Partial<IEvent> = {}): IEvent => ({
  event_id: `$${ts}`,
  room_id: ROOM,
  type: "m.room.message",
  sender: "@a:s",
  origin_server_ts: ts,
  content: { body: "", ...content },
  unsigned: {},
  ...more,
});
const root = message(1, { "com.wyndlark.topic": { title: "T" } }, { event_id: ROOT });
/**
 * Has no relation to the root, which is enough for what the server lists in the thread. Live
 * changes are made with `change` further down.
 */
const update = (ts: number, change: object) => message(ts, { "com.wyndlark.topic_update": change });
/**
 * `to` is left out: replies(2, 5) gives $2, $3 and $4.
 */
const replies = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => message(from + at, {}));
/**
 * No known way of decrypting goes by this algorithm, so the message stays unreadable.
 */
const sealed = (ts: number) => message(ts, { algorithm: "none" }, { type: "m.room.encrypted" });

interface Server {
  /**
   * Without it the requests for the thread are refused as well, not only those for the root.
   */
  root?: IEvent;
  /** Oldest first. */
  thread?: IEvent[];
  /** For what it doesn't give out. */
  refusal?: number;
}

/** The real client, in a room of which it holds nothing. */
function join(server: Server) {
  // One entry per request, with the page size for a thread. The list of a room's threads is noted
  // as "event" too.
  const requests: string[] = [];
  const fetchFn = async (address: unknown) => {
    const { pathname, searchParams } = new URL(String(address));
    const isThread = pathname.includes("/relations/");
    requests.push(isThread ? `thread ${searchParams.get("limit")}` : "event");
    const { thread = [] } = server;
    // The token for the next page is the index where the last one began. With 118 replies and a
    // limit of 50, the pages are 68 to 118, 18 to 68 and 0 to 18, and the last has no token.
    const end = Number(searchParams.get("from") ?? thread.length);
    const start = Math.max(0, end - Number(searchParams.get("limit")));
    // The thread is kept oldest first, but the client expects the newest first when it pages
    // backwards.
    const page = { chunk: thread.slice(start, end).toReversed(), next_batch: start > 0 ? String(start) : undefined };
    const list = pathname.endsWith("/threads") && { chunk: [server.root] };
    const answer = list || (server.root && isThread ? page : server.root);
    // Without a refusal of its own, a server that has nothing to give answers 404, which says that
    // the event doesn't exist.
    const status = answer ? 200 : (server.refusal ?? 404);
    return new Response(JSON.stringify(answer ?? {}), { status, headers: { "content-type": "application/json" } });
  };
  const client = createClient({ baseUrl: "https://s", userId: ME, fetchFn });
  // No sync runs here, so what it would do for a joined room is done by hand: set the membership,
  // store the room and pass its timeline events and redactions on to the client.
  const room = new Room(ROOM, client, ME, { pendingEventOrdering: PendingEventOrdering.Detached });
  room.updateMyMembership(KnownMembership.Join);
  client.store.storeRoom(room);
  client.reEmitter.reEmit(room, [RoomEvent.Timeline, RoomEvent.Redaction]);
  setActiveClient(client);
  followThreads(client, {});
  return {
    client,
    requests,
    // The event reaches the server's thread and the live timeline. If the server object has no
    // thread, only the timeline gets it, as for a member from whom the server keeps the thread
    // back. It is added at the end, so it should be newer than the rest.
    async hear(event: IEvent) {
      server.thread?.push(event);
      await room.addLiveEvents([client.getEventMapper()(event)], { addToState: false });
    },
    load: (wanted?: string) => loadTopic(client, room, ROOT, wanted),
    list: () => listRoomTopicThreads(client, room),
    topic: () => recordsOf(useTopicsStore.getState().byRoom, ROOM).get(ROOT),
  };
}

beforeEach(() => {
  useSessionStore.setState({ userId: ME });
  useTopicsStore.setState({ byRoom: new Map() });
});
// Also after a failed test, or its fake timers would stop the next ones.
afterEach(() => vi.useRealTimers());

// Each case has a name, the server, the record known before and the one expected, where undefined
// means that the topic must be gone. Only a 404 or a deleted root removes a topic. A 403 or 500
// says nothing about it, so the known record stays. With an unreadable message in the thread, the
// known status is kept as well and the readable change of owner is put on top.
test.each<[string, Server, TopicRecord | null, object | undefined]>([
  [
    "a thread that was never read",
    { root, thread: [update(60, { status: "done" })] },
    null,
    { status: "done", at: 60 },
  ],
  ["a long thread", { root, thread: [update(50, { status: "working" }), ...replies(51, 700)] }, working, working],
  [
    "news in a long thread",
    {
      root,
      thread: [
        ...replies(2, 50),
        update(50, { status: "working" }),
        ...replies(51, 700),
        update(701, { status: "done" }),
      ],
    },
    working,
    { status: "done", at: 701 },
  ],
  [
    "a thread of which one message can't be read",
    { root, thread: [sealed(20), update(60, { owner: "@o:s" })] },
    working,
    { ...working, owner: "@o:s", at: 60 },
  ],
  ["a listed root that doesn't exist", {}, working, undefined],
  ["a listed root from before the user came", { refusal: 403 }, working, working],
  ["a deleted root", { root: { ...root, content: {}, unsigned: { redacted_because: root } } }, working, undefined],
  ["a server in trouble", { refusal: 500 }, working, working],
])("%s", async (_name, server, known, expected) => {
  const { load, topic } = join(server);
  useTopicsStore.getState().set(ROOM, ROOT, known);
  await load();
  if (expected) expect(topic()).toMatchObject(expected);
  else expect(topic()).toBeUndefined();
});

test("a new reply costs one small request, a known one none, and nothing new changes nothing", async () => {
  const server = { root, thread: replies(2, 120) };
  const { load, requests, topic } = join(server);
  await load();
  expect(requests).toEqual(["event", "thread 50", "thread 50", "thread 50"]);
  // Compared by identity at the end: a plain reply must leave the very same record in the store,
  // not an equal copy.
  const before = topic();

  // Goes to the server alone, so the client has to ask for it. The second load of "$200" must add
  // no request.
  server.thread.push(message(200, {}));
  await load("$200");
  await load("$200");
  expect(requests.slice(4)).toEqual(["thread 10"]);
  expect(topic()).toBe(before);
});

test.each([
  ["a change", "$60", { status: "open" }],
  ["the topic", ROOT, undefined],
])("%s that was deleted while the server's answer was on its way stays deleted", async (_name, redacts, expected) => {
  const { hear, list, topic } = join({ root, thread: [update(60, { status: "done" })] });
  // Not awaited yet, so that the deletion is heard while the answer is under way. The server's
  // copies stay as they were and still say "done". Without "$60" the topic is open again, and
  // without its root there is none.
  const loading = list();
  await hear(message(70, {}, { type: "m.room.redaction", redacts }));
  await loading;
  if (expected) expect(topic()).toMatchObject(expected);
  else expect(topic()).toBeUndefined();
});

test("an end that was taken back while the sync left out messages counts no more", async () => {
  // The present time, because a done topic is read again after a gap only if it ended less than a
  // day ago.
  const now = Date.now();
  // Tells the newest event of the thread along with its root, so that the listing can compare it
  // with what was read last.
  const told = { "m.relations": { "m.thread": { latest_event: { event_id: `$${now}` } } } };
  const server: Server = { root: { ...root, unsigned: told }, thread: [update(now, { status: "done" })] };
  const { client, list, topic } = join(server);
  await list();
  expect(topic()).toMatchObject({ status: "done" });
  // The same ID with other content. The end of the thread looks known, so only the rule for gaps
  // can have it read again.
  server.thread = [update(now, { owner: "@o:s" })];
  forgetRoomThreads(client, ROOM);
  await list();
  expect(topic()).toMatchObject({ status: "open", owner: "@o:s" });
});

test("news that couldn't be read is read with whatever is asked for next", async () => {
  const server: Server = { root, thread: replies(2, 10) };
  const { load, topic } = join(server);
  await load();
  server.thread?.push(update(60, { status: "done" }));
  // Now the request fails although the thread has news. The wish for "$60" must outlive that,
  // since the next load names only the root and still has to find the topic done.
  Object.assign(server, { root: undefined, refusal: 500 });
  expect(await load("$60")).toBe("failed");
  server.root = root;
  // Known already: for that alone nobody would ask the server.
  await load(ROOT);
  expect(topic()).toMatchObject({ status: "done" });
});

/**
 * Carries the relation to the root, by which a live event can be told to belong to the thread.
 */
const change = (ts: number, topicUpdate: object) =>
  message(ts, {
    "com.wyndlark.topic_update": topicUpdate,
    "m.relates_to": { rel_type: "m.thread", event_id: ROOT },
  });

test.each<[string, Server]>([
  ["to somebody who joined later", { refusal: 403 }],
  ["in a long thread", { root, thread: replies(51, 700) }],
])("what is taken back counts no more %s", async (_name, server) => {
  const { hear, load, topic } = join(server);
  useTopicsStore.getState().set(ROOM, ROOT, working);
  await hear(change(790, { status: "needs", needs: ME }));
  await load("$790");
  await hear(change(800, { owner: "@o:s" }));
  await load("$800");
  expect(topic()).toMatchObject({ status: "needs", needs: ME, owner: "@o:s" });

  // The deleted change lies beneath a newer one, so going back one step wouldn't do. What remains
  // is the record from before both, with the owner and time of "$800". Since the whole record is
  // compared, `needs` must be gone too.
  await hear(message(900, {}, { type: "m.room.redaction", redacts: "$790" }));
  await load(ROOT);
  expect(topic()).toEqual({ ...working, owner: "@o:s", at: 800 });
});

test("a change that can be read late takes its place among the others", async () => {
  const { hear, load, topic } = join({ refusal: 403 });
  useTopicsStore.getState().set(ROOM, ROOT, working);
  await hear(change(80, { owner: "@o:s" }));
  await load("$80");
  // Older than the change before it, though heard later. Both name an owner and the one at 80
  // wins, while the status comes from 70, the only one that has it. So time decides, not the order
  // of arrival.
  await hear(change(70, { status: "done", owner: "@x:s" }));
  await load("$70");
  expect(topic()).toMatchObject({ status: "done", owner: "@o:s", at: 80 });
});

test("what the server keeps back is taken from the sync", async () => {
  const { hear, load, topic } = join({ refusal: 403 });
  useTopicsStore.getState().set(ROOM, ROOT, working);
  await hear(change(60, { status: "done" }));
  await load("$60");
  expect(topic()).toMatchObject({ status: "done" });
});

test("what came just before a long outage is read after it", async () => {
  // Only the timers are faked. Dates stay real, and promises still settle by themselves.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const server: Server = { refusal: 500 };
  const { load, requests, topic } = join(server);
  void load("$60");
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  onlineManager.setOnline(false);
  // Ten more minutes offline must add nothing to this, so the retries have to pause and not just
  // fail.
  const given = requests.length;
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(requests).toHaveLength(given);

  Object.assign(server, { root, thread: [update(60, { status: "done" })] });
  onlineManager.setOnline(true);
  await vi.waitFor(() => expect(topic()).toMatchObject({ status: "done" }));
});

test("after a short outage nothing waits for the next try", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const server: Server = { refusal: 500 };
  const { load, topic } = join(server);
  void load("$60");
  await vi.advanceTimersByTimeAsync(31_000);
  onlineManager.setOnline(false);
  Object.assign(server, { root, thread: [update(60, { status: "done" })] });
  onlineManager.setOnline(true);
  // One second after the connection is back the topic must be done, so the next try can't sit out
  // a longer delay first.
  await vi.advanceTimersByTimeAsync(1000);
  expect(topic()).toMatchObject({ status: "done" });
});

test("a failed read keeps no hold of a client that was replaced", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const { load } = join({ refusal: 500 });
  await load();
  // Shows that the failed read does wait for the connection; otherwise the last check would hold
  // even if nothing was ever let go. The manager is shared by the whole module, so a listener left
  // by anything else would count as well.
  expect(onlineManager.hasListeners()).toBe(true);
  setActiveClient(undefined);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(onlineManager.hasListeners()).toBe(false);
});
