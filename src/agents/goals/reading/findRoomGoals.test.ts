/*
 * Plays the app's reading of goals against a server made of plain event lists, and checks what
 * shows from the device, what shows once the room was read, and how many requests that took.
 * IndexedDB is a fake in memory, so a second start under the same name finds what the first one
 * kept. The first starts happen in beforeAll, followed by a pause for saving; many tests then
 * start the same name with other events. A name therefore belongs to one test, unless another
 * builds on its copy.
 */
import "fake-indexeddb/auto";
import { createClient, KnownMembership, PendingEventOrdering, Room } from "matrix-js-sdk";
import { beforeAll, expect, test, vi } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { buildGoalKeeperContent, buildGoalRootContent } from "../../../model/goals/buildGoalContent.ts";
import { resetGoalsStore, useGoalsStore } from "../../../model/goals/goalsStore.ts";
import { BO, edit, ME, type RawEvent, relating, text } from "../../../model/rooms/testRoom.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { noteDeletion } from "../../threads/deletedEvents.ts";
import { findHeldThread, forgetThreads } from "../../threads/heldThreads.ts";
import { forgetRoomThreads } from "../../threads/roomThreads.ts";
import { getTopicLatestEventId } from "../../topics/reading/keptTopics.ts";
import { listRoomTopicThreads } from "../../topics/reading/listRoomTopicThreads.ts";
import { findRoomGoals } from "./findRoomGoals.ts";
import { showKeptGoals } from "./loadGoal.ts";

/**
 * Waited in real time, so that what one start keeps is stored before the next start looks for it.
 */
const SAVED_MS = 1500;

const inThread = (root: number) => relating("m.thread", root);
const goal = (number: number, title = "Sail") => text(number, "", buildGoalRootContent(title));
const keeper = (number: number, userId: string) =>
  text(number, "", { ...buildGoalKeeperContent(userId), ...inThread(1) });
const reply = (number: number, root = 1) => text(number, "Words", inThread(root));

const REDACTION = {
  event_id: "$r",
  type: "m.room.redaction",
  sender: BO,
  room_id: "",
  origin_server_ts: 1,
  content: {},
  unsigned: {},
};
/**
 * ID, sender and time stay, but the relation goes with the content. Replies still point at a
 * deleted root, so its thread remains in the server's list.
 */
const deleted = (one: RawEvent): RawEvent => ({ ...one, content: {}, unsigned: { redacted_because: REDACTION } });

const relationOf = ({ content }: RawEvent) => content?.["m.relates_to"];

/** What the server makes of these events, oldest first. An older one doesn't look for the edits of replies. */
function serve(events: RawEvent[], { isOlder = false } = {}) {
  // Reversed first, so each group begins with its newest event. A key looks like "m.thread $late
  // 1".
  const byTarget = Map.groupBy(
    events.toReversed(),
    (one) => `${relationOf(one)?.rel_type} ${relationOf(one)?.event_id}`,
  );
  const related = (id: string | undefined, type: string) => byTarget.get(`${type} ${id}`) ?? [];
  const bundled = (one: RawEvent): RawEvent => {
    const replies = related(one.event_id, "m.thread");
    const [newest] = related(one.event_id, "m.replace");
    const thread = replies.length > 0 && { "m.thread": { count: replies.length, latest_event: replies[0] } };
    return {
      ...one,
      unsigned: { ...one.unsigned, "m.relations": { ...thread, ...(newest && { "m.replace": newest }) } },
    };
  };
  // The 0 for an event without replies also serves as the filter in roots: only events with a
  // thread pass it.
  const lastIn = ({ event_id: id }: RawEvent) => related(id, "m.thread")[0]?.origin_server_ts ?? 0;
  return (path: string, { limit, from = "0" }: Record<string, string>): object => {
    // Decoded, "/rooms/!late:server/relations/$late 1/m.thread" gives "relations", "$late 1" and
    // "m.thread". A path that ends in "threads" leaves ID and type empty.
    const [, what, id, type] = /^\/rooms\/[^/]+\/(\w+)\/?([^/]*)\/?(.*)$/.exec(decodeURIComponent(path)) ?? [];
    if (what === "event") return bundled(events.find((one) => one.event_id === id) ?? {});
    const roots = () => events.filter(lastIn).toSorted((one, other) => lastIn(other) - lastIn(one));
    const edited = () => [id, ...(isOlder ? [] : related(id, "m.thread").map((one) => one.event_id))];
    // Goes by target, not by time: edits of the root come first, then those of the newest reply,
    // and so on to the oldest.
    const edits = () => edited().flatMap((one) => related(one, "m.replace"));
    const all = what === "threads" ? roots() : type === "m.replace" ? edits() : related(id, type ?? "");
    // The token is a plain offset. With 201 replies and a limit of 50, the first page names "50"
    // as the next; the page from 200 holds one reply and names none.
    const end = Number(from) + Number(limit);
    return {
      chunk: all.slice(Number(from), end).map(bundled),
      ...(end < all.length && { next_batch: String(end) }),
      ...(type === "m.replace" && !isOlder && { recursion_depth: 3 }),
    };
  };
}

/** A start of the app: nothing is known but what lies on the device. Each name has a room of its own. */
async function start(
  name: string,
  events: RawEvent[],
  server: { isOlder?: boolean; failsAt?: string; waitsFor?: Promise<void> } = {},
) {
  const roomId = `!${name}:server`;
  // Puts the name into each ID, "$1" becoming "$late 1". Goals are remembered across starts by
  // root ID alone, so equal IDs in two rooms would mix them up.
  const own = (some: RawEvent[]): RawEvent[] => JSON.parse(JSON.stringify(some).replaceAll('"$', `"$${name} `));
  let answer = serve(own(events), server);
  useSessionStore.setState({ userId: ME });
  resetGoalsStore();
  const client = createClient({ baseUrl: "https://server", userId: ME });
  const room = new Room(roomId, client, ME, { pendingEventOrdering: PendingEventOrdering.Detached });
  // Without the membership, takeGoal would drop what was read.
  room.updateMyMembership(KnownMembership.Join);
  client.store.storeRoom(room);
  setActiveClient(client);
  const asked: string[] = [];
  vi.spyOn(client.http, "authedRequest").mockImplementation(async (_method, path, query) => {
    // Notes the last part of the path, still encoded, and the limit if there is one: "m.thread 50"
    // or "%24cut%201".
    asked.push(`${path.split("/").at(-1)} ${String(query?.["limit"] ?? "")}`.trim());
    // Compares the last two requests, so a test can break the line at one point of a sequence and
    // let the same request pass elsewhere.
    if (asked.slice(-2).join() === server.failsAt) throw new Error("Offline");
    if (path.endsWith("/m.thread")) await server.waitsFor;
    // A copy, so that nothing the client does to an event changes what the server answers next.
    return structuredClone(answer(path, (query ?? {}) as Record<string, string>)) as never;
  });
  const listGoals = () => [...recordsOf(useGoalsStore.getState().byRoom, roomId).values()];
  // What the device kept has to be listed before the room is read, or shownFirst would already
  // hold the server's news.
  await showKeptGoals(client, room);
  const shownFirst = listGoals();
  await findRoomGoals(client, room);
  const change = (now: RawEvent[]) => (answer = serve(own(now)));
  // The field goals is a snapshot from the end of the start; listGoals reads the store anew at
  // each call.
  return { client, room, asked, shownFirst, goals: listGoals(), listGoals, change };
}

/** An edit of the second event. */
const toKeeper = (userId: string) => ({
  "m.new_content": buildGoalKeeperContent(userId),
  ...relating("m.replace", 2),
});
const toMe = edit(900, 2, "", { content: toKeeper(ME) });
/**
 * Events 1 to 202: the goal, one change of its keeper and 200 replies. The change isn't counted as
 * a message, hence 200 in the cases.
 */
const LONG = [goal(1), keeper(2, BO), ...Array.from({ length: 200 }, (_, at) => reply(at + 3))];
const GONE = [deleted(goal(1)), ...LONG.slice(1), reply(900)];

/** What happened while the app was closed, what the goal is then, and how many pages of its thread that takes. */
const CASES: [string, RawEvent[], object | undefined, number][] = [
  ["nothing", LONG, { title: "Sail", keeper: BO, messages: 200 }, 0],
  ["a new reply", [...LONG, reply(900)], { messages: 201 }, 1],
  ["a change", [...LONG, keeper(900, ME)], { keeper: ME }, 1],
  ["a deleted reply", LONG.toSpliced(9, 1), { messages: 199 }, 4],
  ["a deleted change", LONG.toSpliced(1, 1), { finished: false }, 4],
  ["an edited change", [...LONG, toMe], { keeper: ME }, 0],
  ["its deletion", [deleted(goal(1)), ...LONG.slice(1)], undefined, 0],
  ["a reply and its deletion", GONE, undefined, 1],
];

const before = new Map<string, Awaited<ReturnType<typeof start>>>();
beforeAll(async () => {
  for (const [what] of CASES) before.set(what, await start(what, LONG));
  for (const name of ["older", "cut", "closed", "met", "late"]) await start(name, LONG);
  // The change of keeper can't be decrypted here, so this goal is kept without it.
  before.set("sealed", await start("sealed", [goal(1), { ...keeper(2, BO), type: "m.room.encrypted" }, reply(3)]));
  await start("locked", [...LONG, { ...toMe, type: "m.room.encrypted", content: relating("m.replace", 2) }]);
  await pause(SAVED_MS);
});

test.each(CASES)(
  "a long goal is there at once after a restart, and right after %s",
  async (what, events, now, pages) => {
    const { shownFirst, goals, asked } = await start(what, events);
    // Holds for every case, the deleted goals too: at this point only the device has been asked.
    expect(shownFirst).toMatchObject([{ title: "Sail", keeper: BO, messages: 200 }]);
    expect(shownFirst).toEqual(before.get(what)?.goals);
    expect(goals).toEqual(now ? [expect.objectContaining(now)] : []);
    // The start before is not counted, as each start has a list of its own. Zero pages means that
    // the copy was completed without reading the thread again.
    expect(asked.filter((one) => one.startsWith("m.thread"))).toHaveLength(pages);
  },
);

test("a server that can't list the edits of replies is asked for the goal anew", async () => {
  const events = [...LONG, toMe];
  // Answers without recursion_depth, and leaves out the edit of event 2 when asked for the edits
  // below the root.
  const { shownFirst, goals } = await start("older", events, { isOlder: true });
  expect(shownFirst).toMatchObject([{ keeper: BO }]);
  expect(goals).toMatchObject([{ keeper: ME }]);
});

/** The last hundred edits say nothing of the one that counts. */
const EDITED_EARLY = [
  ...LONG,
  toMe,
  reply(901),
  ...Array.from({ length: 150 }, (_, at) => edit(902 + at, 901, "Words")),
];

test("an edit is taken also when the line is lost after later ones were read", async () => {
  // The line breaks when the root is asked for right after a page of ten replies. The 150 edits of
  // event 901 come before the one that counts, so a single page of a hundred doesn't show it.
  const { listGoals } = await start("cut", EDITED_EARLY, { failsAt: "m.thread 10,%24cut%201" });
  // Nothing here starts another read: the one that failed has to be tried again by itself.
  await vi.waitFor(() => expect(listGoals()).toMatchObject([{ keeper: ME }]), { timeout: 4000 });
});

test("an edit is taken also when the app is closed before what it changed could be read", async () => {
  // Breaks off where event 2 is asked for right after the root. The next start has to know from
  // the device that something is still to be read.
  await start("closed", EDITED_EARLY, { failsAt: "%24closed%201,%24closed%202" });
  await pause(SAVED_MS);
  const { goals } = await start("closed", EDITED_EARLY);
  expect(goals).toMatchObject([{ keeper: ME }]);
});

test("a goal that is shown while the topics read its thread isn't taken for one with news at the next start", async () => {
  const server: { waitsFor?: Promise<void> } = {};
  const { client, room } = await start("met", [...LONG, reply(900)], server);
  forgetRoomThreads(client, room.roomId);
  // Taking the copies begins at once, while each page of replies waits until they are shown. The
  // copy thus arrives in the middle of the topics' own read.
  server.waitsFor = showKeptGoals(client, room);
  await listRoomTopicThreads(client, room);
  expect(getTopicLatestEventId(room.roomId, "$met 1")).toBe("$met 900");
});

test("a goal whose copy is shown while its thread is being read is whole, also where a reply was deleted", async () => {
  const server: { waitsFor?: Promise<void> } = {};
  const { client, room, listGoals, change } = await start("late", LONG, server);
  // Index 9 is event 10, a plain reply, so 199 of the 200 messages remain.
  change(LONG.toSpliced(9, 1));
  forgetRoomThreads(client, room.roomId);
  server.waitsFor = showKeptGoals(client, room);
  await findRoomGoals(client, room);
  expect(listGoals()).toMatchObject([{ keeper: BO, messages: 199 }]);
});

test("nothing of a deleted goal stays on the device", async () => {
  const { client, room } = await start("elsewhere", LONG);
  await pause(SAVED_MS);
  forgetThreads(client, room.roomId);
  noteDeletion(client, "$elsewhere 1");
  await showKeptGoals(client, room);
  await pause(SAVED_MS);
  // The second name relies on the case above, whose start has already seen the deletion. Run
  // alone, this would still find the copy from beforeAll.
  for (const what of ["elsewhere", "a reply and its deletion"]) {
    expect((await start(what, GONE)).shownFirst).toEqual([]);
  }
});

test("a goal of which not everything could be read is read again at the next start", async () => {
  expect(before.get("sealed")?.goals).toMatchObject([{ finished: false }]);
  // The newest reply is the same as before, so the list of threads gives no reason to read the
  // goal again.
  const { goals } = await start("sealed", [goal(1), keeper(2, BO), reply(3)]);
  expect(goals).toMatchObject([{ keeper: BO }]);
});

test("an edit whose key comes late shows at the next start", async () => {
  const { goals } = await start("locked", [...LONG, toMe]);
  expect(goals).toMatchObject([{ keeper: ME }]);
});

test("a goal that was edited while another chat was open is right when its own is opened again", async () => {
  const events = [goal(1), keeper(2, BO), reply(3)];
  const { client, room, goals, listGoals, change } = await start("revisited", events);
  change([...events, toMe]);
  // Marks the held thread as outdated by event 2, with nobody watching the room who would load it.
  findHeldThread(client, room.roomId, "$revisited 2")?.outdate("$revisited 2");
  expect(goals).toMatchObject([{ keeper: BO }]);
  await findRoomGoals(client, room);
  expect(listGoals()).toMatchObject([{ keeper: ME }]);
});

test("a goal behind hundreds of threads with later replies is found, and none of those is asked for", async () => {
  // Pairs of a root and its reply: 10 and 11, 12 and 13, up to 1208 and 1209. With the goal that
  // makes 601 threads, or 13 pages of 50.
  const others = Array.from({ length: 600 }, (_, at) => [text(10 + 2 * at), reply(11 + 2 * at, 10 + 2 * at)]);
  const { client, room, goals, asked } = await start("busy", [goal(1), keeper(2, BO), ...others.flat()]);
  expect(goals).toMatchObject([{ title: "Sail" }]);
  expect(asked.filter((one) => one !== "threads 50")).toEqual(["m.thread 50"]);
  // The latest of them may have become topics.
  asked.length = 0;
  await listRoomTopicThreads(client, room);
  // Of the 600 other threads 500 are read, so the topics stop at a limit where the search for
  // goals goes on.
  expect(asked.filter((one) => one === "m.thread 50")).toHaveLength(500);
});
