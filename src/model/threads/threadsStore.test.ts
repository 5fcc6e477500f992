import { createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { setActiveClient } from "../../app/client/clientState.ts";
import { keptThreadsByRoom, readKeptThreads, writeKeptThreads } from "./keptThreadLists.ts";
import { forgetKeptThreads, keptThreadsGeneration } from "./keptThreads.ts";
import { mergeThreadLists, mergeThreadSummaries, takeServerThreads } from "./mergeThreads.ts";
import { useThreadsStore } from "./threadsStore.ts";
import type { ThreadSummary } from "./threadSummary.ts";

const ROOM = "!room:server";
const ME = "@me:server";

const message = (body: string, timestamp: number, sender = "@a:server") => ({ sender, body, timestamp });

function thread(rootEventId: string, fields: Partial<ThreadSummary> = {}): ThreadSummary {
  return { rootEventId, roomId: ROOM, rootMessage: message("Root", 1), replyCount: 1, participants: [], ...fields };
}

const unknownRoot = { rootMessage: message("Thread (loading...)", 1, "Unknown") };
const missingRoot = { rootMessage: message("Thread (message unavailable)", 1, "Unknown") };
const { setThreads, addThread, getThreads } = useThreadsStore.getState();
const roots = (threads: readonly ThreadSummary[]) => threads.map(({ rootEventId }) => rootEventId);

beforeEach(() => {
  forgetKeptThreads();
  localStorage.clear();
});
afterEach(() => setActiveClient(undefined));

describe("merging", () => {
  test.each<[string, Partial<ThreadSummary>, Partial<ThreadSummary>, Partial<ThreadSummary>]>([
    ["takes a known root for an unknown one", unknownRoot, {}, { rootMessage: message("Root", 1) }],
    [
      "takes a root that a key has opened",
      { rootMessage: message("Message not loaded", 1) },
      {},
      { rootMessage: message("Root", 1) },
    ],
    ["keeps a known root", {}, { rootMessage: message("Other", 1) }, { rootMessage: message("Root", 1) }],
    [
      "keeps who wrote a root that was deleted",
      unknownRoot,
      { rootMessage: message("Thread", 1) },
      { rootMessage: message("Thread", 1) },
    ],
    ["keeps that a root can't be had", unknownRoot, missingRoot, missingRoot],
    ["takes the larger count", { replyCount: 2 }, { replyCount: 5 }, { replyCount: 5 }],
    [
      "keeps its own last reply on a tie",
      { lastReply: message("mine", 7) },
      { lastReply: message("theirs", 7) },
      { lastReply: message("mine", 7) },
    ],
    [
      "takes a last reply that a key has opened",
      { lastReply: message("", 7) },
      { lastReply: message("theirs", 7) },
      { lastReply: message("theirs", 7) },
    ],
    ["takes a newer last reply", {}, { lastReply: message("theirs", 7) }, { lastReply: message("theirs", 7) }],
    [
      "adds participants",
      { participants: ["@a", "@b"] },
      { participants: ["@c", "@a"] },
      { participants: ["@a", "@b", "@c"] },
    ],
  ])("%s", (_, base, other, expected) => {
    expect(mergeThreadSummaries(thread("$r", base), thread("$r", other))).toEqual(thread("$r", expected));
  });

  test("drops roots and appends new ones", () => {
    const merged = mergeThreadLists([thread("$a"), thread("$b")], [thread("$c"), thread("$b")], new Set(["$a"]));
    expect(roots(merged)).toEqual(["$b", "$c"]);
  });

  test("a reply deleted on the server goes, one that came in since stays", () => {
    const deleted = thread("$a", { replyCount: 3, lastReply: message("secret", 50) });
    const live = thread("$b", { replyCount: 4, lastReply: message("new", 200) });
    const answer = { replyCount: 2, lastReply: message("older", 40) };
    const listed = [thread("$a", answer), thread("$b", answer)];
    const taken = takeServerThreads([deleted, live], listed, new Set(), (one) => (one === listed[1] ? 1 : 0));
    expect(taken).toEqual([thread("$a", answer), { ...live, replyCount: 3 }]);
  });
});

describe("a room's threads", () => {
  test("outlive a rebuild that doesn't see them, until they have no replies", () => {
    keptThreadsByRoom.set(ROOM, [thread("$listed", { replyCount: 4 }), thread("$emptied")]);
    addThread(ROOM, thread("$listed", { replyCount: 4 }));
    addThread(ROOM, thread("$emptied", { replyCount: 0 }));
    setThreads(ROOM, []);
    setThreads(ROOM, []);
    expect(roots(getThreads(ROOM))).toEqual(["$listed"]);
    setThreads(ROOM, [thread("$listed", unknownRoot)]);
    expect(getThreads(ROOM)).toEqual([thread("$listed", { replyCount: 4 })]);
  });

  test("tell their views only of changes", () => {
    const heard = vi.fn();
    const stop = useThreadsStore.subscribe(heard);
    setThreads(ROOM, [thread("$a")]);
    setThreads(ROOM, [thread("$a")]);
    addThread(ROOM, thread("$a", { replyCount: 9 }));
    stop();
    expect(heard).toHaveBeenCalledOnce();
  });
});

/** The page's client, with one room. */
function enterRoom(encrypted: boolean): void {
  const client = createClient({ baseUrl: "https://server", userId: ME });
  const room = new Room(ROOM, client, ME);
  if (encrypted) {
    const content = { algorithm: "m.megolm.v1.aes-sha2" };
    room.currentState.setStateEvents([
      new MatrixEvent({ type: "m.room.encryption", state_key: "", event_id: "$e", room_id: ROOM, content }),
    ]);
  }
  client.store.storeRoom(room);
  setActiveClient(client);
}

describe("the copy on the device", () => {
  const long = thread("$a", { rootMessage: message("x".repeat(500), 1), lastReply: message("reply", 2) });

  test.each([
    [true, "", ""],
    [false, "x".repeat(200), "reply"],
  ])("of a room whose encryption is %s", (encrypted, root, reply) => {
    enterRoom(encrypted);
    writeKeptThreads(ME, ROOM, [long]);
    const [kept] = readKeptThreads(ME)[ROOM] ?? [];
    expect([kept?.rootMessage.body, kept?.lastReply?.body]).toEqual([root, reply]);
  });

  test("has no text of the app's own, which may speak another language by the next start", () => {
    enterRoom(false);
    writeKeptThreads(ME, ROOM, [thread("$a", { rootMessage: message("Thread", 1) })]);
    expect(readKeptThreads(ME)[ROOM]?.[0]?.rootMessage.body).toBe("");
  });

  test("is empty when it can't be read, and goes with its user", () => {
    localStorage.setItem(`wyndlark.threads.${ME}`, "null");
    expect(readKeptThreads(ME)).toEqual({});
    localStorage.setItem(`wyndlark.threads.${ME}`, "{broken");
    expect(readKeptThreads(ME)).toEqual({});
    const before = keptThreadsGeneration();
    forgetKeptThreads();
    expect(localStorage).toHaveLength(1);
    forgetKeptThreads(ME);
    expect(localStorage).toHaveLength(0);
    expect(keptThreadsGeneration()).toBe(before + 2);
  });
});
