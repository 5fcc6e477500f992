/*
 * Tests what a chat shows after events arrive, from single edits and reactions to threads,
 * deletions, jumps and a change of client. A test prepares a server history, lets events arrive,
 * opens the chat and compares rows or thread summaries. Many let 20 or more messages arrive first:
 * that fills the first screen, so opening loads no older ones and the low numbers stay known to
 * the server alone. Changing the history array changes later answers. Checks that depend on a
 * delayed rebuild or a request wait for the result.
 */
import { MatrixEvent, MatrixEventEvent } from "matrix-js-sdk";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { scrollPlaces } from "../../messages/list/scrolling/scrollPlaces.ts";
import { threadKey, type TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import {
  BO,
  bundling,
  deletion,
  edit,
  event,
  ME,
  type RawEvent,
  relating,
  text,
  texts,
} from "../../model/rooms/testRoom.ts";
import { getThreadInfo } from "../../model/threads/getThreadInfo.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { loadRoomThreads } from "../threads/loading/loadRoomThreads.ts";
import { loadAround } from "./jump/loadAround.ts";
import { rebuildTimeline } from "./rebuildTimeline.ts";
import { testChat } from "./testChat.ts";

/**
 * Reacts to message 1, as do all reactions made here.
 */
const reaction = (number: number, key: string, sender = BO) =>
  event(number, "m.reaction", relating("m.annotation", 1, key), { sender });
/**
 * All steps share one call ID, which is what makes them one call.
 */
const call = (number: number, step: string) => event(number, `m.call.${step}`, { call_id: "call" });
const reply = (number: number, body?: unknown) => text(number, body, relating("m.thread", 1));
/**
 * Message 1 as the server gives it out with a summary of its thread: how many replies there are
 * and which is the last. The count is whatever the test claims, even if the replies themselves
 * aren't loaded.
 */
const answered = (count: number, last = 3): RawEvent => ({
  ...text(1),
  unsigned: { "m.relations": { "m.thread": { count, latest_event: reply(last) } } },
});

/**
 * Puts a row into one short string, so that a whole chat can be compared as a list. An edited text
 * takes the place of the original, and reactions follow with their counts: "Text 1 a2" is message
 * 1 with two people's "a". A call shows its last step and, if it has one, its duration.
 */
function says({ type, content, editedContent, reactions = [] }: TimelineEvent): string {
  if (type.startsWith("m.call.")) return `${type} ${content.duration ?? ""}`.trim();
  return [editedContent?.body ?? content.body, ...reactions.map(({ key, count }) => key + count)].join(" ");
}

/**
 * Each case has a name, the events in the order of their arrival, and the rows expected. In the
 * call, the answer at 3 and the hangup at 9 give a duration of 6, and its one row stands above
 * message 2, where the invitation was.
 */
const CASES: [string, RawEvent[], string[]][] = [
  ["the newest edit counts, in whatever order they come", [text(1), edit(3, 1, "New"), edit(2, 1, "Old")], ["New"]],
  ["somebody else's edit doesn't", [text(1), edit(2, 1, "Forged", { sender: ME })], ["Text 1"]],
  ["an edit without content leaves the text", [text(1), text(2, "*", relating("m.replace", 1))], ["Text 1"]],
  ["a deleted edit is undone", [text(1), edit(2, 1, "New"), deletion(3, 2)], ["Text 1"]],
  [
    "also one that comes inside its message, after its deletion",
    [deletion(3, 2), bundling(text(1), edit(2, 1, "New"))],
    ["Text 1"],
  ],
  ["a deleted message goes", [text(1), text(2), deletion(3, 1)], ["Text 2"]],
  [
    "reactions count each person once, until taken back",
    [text(1), reaction(2, "a"), reaction(3, "a"), reaction(4, "a", ME), reaction(5, "b"), deletion(6, 5)],
    ["Text 1 a2"],
  ],
  [
    "a call is one row",
    [call(1, "invite"), text(2), call(3, "answer"), call(9, "hangup")],
    ["m.call.hangup 6", "Text 2"],
  ],
  ["a call without its invitation is none", [text(1), call(2, "hangup")], ["Text 1"]],
  [
    "replies stay in their thread, also malformed ones",
    [text(1), reply(2, { not: "a text" }), text(3)],
    ["Text 1", "Text 3"],
  ],
];

// Each case runs both ways, because a first build from a full room and many small updates must end
// in the same rows.
describe.each(["before the chat opens", "while it is open"])("events that come %s", (when) => {
  test.each(CASES)("%s", async (_name, events, expected) => {
    const { arrive, open, rows } = testChat();
    if (when === "while it is open") await open();
    for (const one of events) await arrive(one);
    if (when !== "while it is open") await open();
    await vi.waitFor(() => expect(rows().map(says)).toEqual(expected));
  });
});

test("words that an edit adds to a photo from outside the loaded history don't become its name", async () => {
  // This photo has no separate file name: its body is the name. The edit below sends both, with
  // the caption as its body, so taking the name from the edited body would lose "sea.jpg".
  const photo = { msgtype: "m.image", body: "sea.jpg", url: "mxc://server/sea" };
  const { arrive, open, rows } = testChat([event(1, "m.room.message", photo)]);
  await arrive(...texts(10, 29));
  // Message 1 lies outside the 20 loaded ones, so its row comes from the jump and not from an
  // event that the room holds.
  await loadAround(await open(), "$1");
  const captioned = { ...photo, filename: "sea.jpg", body: "Our harbour" };
  await arrive(event(40, "m.room.message", { ...relating("m.replace", 1), body: "*", "m.new_content": captioned }));
  const row = await vi.waitFor(() => rows().find(({ editedContent }) => editedContent?.body === "Our harbour")!);
  expect(row.content.filename).toBe("sea.jpg");
});

test.each([
  ["", []],
  [", nor where somebody else has edited it", [edit(4, 1, "Forged", { sender: ME })]],
])("a deleted edit that came inside its message doesn't return with a further copy of that%s", async (_where, more) => {
  const { arrive, open, room, roomId } = testChat();
  await arrive(bundling(text(1), edit(2, 1, "New")), deletion(3, 2), ...more);
  await open();
  // The further copy brings no edit with it. If "New" appeared here, it would be left over from
  // the first copy.
  const again = room.client.getEventMapper()({ ...text(1), room_id: roomId });
  expect(again.getContent().body).toBe("Text 1");
});

test("an edit that the client has read only after its deletion changes nothing", async () => {
  const { arrive, open, room } = testChat();
  await open();
  await arrive(text(1), edit(2, 1, "New"), deletion(3, 2));
  const message = room.findEventById("$1");
  // Applies the edit by hand after its deletion, as the client would when it gets to read the edit
  // late.
  message?.makeReplaced(room.findEventById("$2"));
  expect(message?.getContent().body).toBe("Text 1");
});

test("a thread whose only reply was deleted is none, whatever the server said with its first message", async () => {
  const { arrive, open, roomId } = testChat();
  await arrive(bundling(text(1), reply(2), "m.thread"), reply(2));
  const chat = await open();
  expect(getThreadInfo(roomId, "$1").replyCount).toBe(1);
  await arrive(deletion(3, 2));
  // Rebuilding at once shows that the summary sent with the first message doesn't bring the
  // deleted reply back.
  rebuildTimeline(chat);
  expect(getThreadInfo(roomId, "$1").replyCount).toBe(0);
});

test("a message that was fetched before a reply to it was deleted doesn't count that for long", async () => {
  const history = [answered(2)];
  const { arrive, open, roomId } = testChat(history);
  await arrive(...texts(10, 29));
  await loadAround(await open(), "$1");
  // The row was fetched while the server still counted two replies. From now on it says one, and
  // the chat has to find that out by itself: first 2 is seen, then 1.
  history[0] = answered(1);
  await vi.waitFor(() => expect(getThreadInfo(roomId, "$1").replyCount).toBe(2));
  await vi.waitFor(() => expect(getThreadInfo(roomId, "$1").replyCount).toBe(1));
});

/**
 * Stands for a list of threads that is loaded independently of the chat: its signal is never
 * aborted.
 */
const listThreads = (roomId: string) => loadRoomThreads(roomId, new AbortController().signal);

// The columns are the replies loaded before opening, the root as the server then lists it, the
// event that comes afterwards, and the right count. In each case the server's number already
// includes that last event, so counting it again would give 2, 0 or 1 instead of 1, 1 or 2.
test.each<[string, RawEvent[], RawEvent, RawEvent, number]>([
  ["has counted a reply before it comes", [], answered(1, 30), reply(30), 1],
  ["has left out a reply before its deletion comes", [reply(30)], answered(1), deletion(31, 30), 1],
  [
    "has left out one of several before its deletion comes",
    [reply(29), reply(30)],
    answered(2, 30),
    deletion(31, 29),
    2,
  ],
])(
  "a thread of which only the end is loaded counts right where the server %s",
  async (_, loaded, answer, news, count) => {
    const { arrive, open, roomId } = testChat([answer]);
    // These 25 messages fill the first screen, which keeps the root out of the loaded history.
    await arrive(...texts(4, 28), ...loaded);
    await open();
    await listThreads(roomId);
    await arrive(news);
    await vi.waitFor(() => expect(getThreadInfo(roomId, "$1").replyCount).toBe(count));
  },
);

test("replies that were deleted since a chat was left count no more, even if it is left again at once", async () => {
  const history = [answered(2, 30)];
  const { arrive, open, leave, roomId } = testChat(history);
  await arrive(...texts(4, 29));
  await open();
  await listThreads(roomId);
  leave();
  history[0] = answered(1);
  // The deletion comes while the chat is closed, so no open chat lowers the count.
  await arrive(deletion(31, 30));
  await open();
  // Leaving at once cancels the delayed request for threads. The visit is then noted as not
  // counted, which makes the next opening ask again instead of trusting that the deletion was
  // dealt with.
  leave();
  await open();
  // The old count still stands right after opening, which shows that the correction comes from the
  // request and not from the loaded events.
  expect(getThreadInfo(roomId, "$1").replyCount).toBe(2);
  await vi.waitFor(() => expect(getThreadInfo(roomId, "$1").replyCount).toBe(1));
});

test("a far reply that was deleted while the sync left out messages counts no more", async () => {
  const history = [answered(3, 30)];
  const { arrive, open, room, roomId } = testChat(history);
  await arrive(...texts(4, 29));
  await open();
  await listThreads(roomId);
  // The server now has more than the client will be sent: the deletion of reply 3 at 31, and
  // messages up to 50.
  history.splice(0, 1, answered(2, 30), ...texts(4, 29), deletion(31, 3), ...texts(32, 50));
  // The sync starts a new timeline and goes on at 45, so the deletion falls into the gap. Reply 3
  // was never loaded either, so its thread can't be found from the events at hand.
  room.resetLiveTimeline("40", "30");
  await arrive(...texts(45, 50));
  await vi.waitFor(() => expect(getThreadInfo(roomId, "$1").replyCount).toBe(2), 3000);
});

test("a thread doesn't count what a blocked person said in it before", async () => {
  const { arrive, open, room, roomId } = testChat();
  await arrive(text(1), reply(2), { ...reply(3), sender: "@cy:server" });
  // The block takes effect after the replies have arrived but before the first build, so reply 3
  // is in the room and must still be left out.
  vi.spyOn(room.client, "getIgnoredUsers").mockReturnValue(["@cy:server"]);
  await open();
  const summary = () => useThreadsStore.getState().getThread(roomId, "$1");
  expect(summary()).toMatchObject({ replyCount: 1, lastReply: { body: "Text 2" } });
  // Two more replies raise the count from 1 to 3. Deleting the last one has to lower it by one and
  // bring back reply 4 as the last, not the blocked person's.
  await arrive(reply(4), reply(5));
  expect(summary()?.replyCount).toBe(3);
  await arrive(deletion(6, 5));
  expect(summary()).toMatchObject({ replyCount: 2, lastReply: { body: "Text 4" } });
});

test("a reaction that overtakes its encrypted message shows on it", async () => {
  const { arrive, open, rows } = testChat();
  await open();
  // Both arrive together, so the reaction can be handled while the message is still waiting for
  // its decryption.
  await arrive(event(1, "m.room.encrypted", { ciphertext: "…" }), reaction(2, "a"));
  await vi.waitFor(() => expect(rows()).toMatchObject([{ eventId: "$1", reactions: [{ key: "a", count: 1 }] }]));
});

test("a rebuild leaves rows that haven't changed the same objects", async () => {
  const { arrive, open, rows } = testChat();
  const chat = await open();
  await arrive(text(1), text(2), reaction(3, "a"));
  const before = rows();
  rebuildTimeline(chat);
  // Compares the list itself, not its contents: a rebuild without news must keep even the array,
  // or views that follow it would render again.
  expect(rows()).toBe(before);
});

test("an edit of a message that isn't loaded brings it in, with one request", async () => {
  const { arrive, open, rows, requests } = testChat([text(1)]);
  await arrive(...texts(10, 29));
  const chat = await open();
  // Two edits of the same missing message must lead to one request, and the newer text must win.
  // The rebuild further down must not ask again either.
  await arrive(edit(40, 1, "Halfway"), edit(41, 1, "Done"));
  await vi.waitFor(() => expect(rows().map(says)[0]).toBe("Done"), 2000);
  rebuildTimeline(chat);
  expect(requests.filter((request) => request.startsWith("event"))).toEqual(["event $1"]);
});

test("a thread is summed up under a root from the server, and counts a new reply once", async () => {
  const { arrive, open, roomId } = testChat([text(1, "**Root**")]);
  await arrive(reply(2), reply(3), ...texts(10, 29));
  const chat = await open();
  // Reply 40 is seen by the update on arrival and by the rebuild after it, but the count may go
  // only from 2 to 3. The root comes from the server, and its markup is gone from the summary.
  await arrive(reply(40));
  rebuildTimeline(chat);
  await vi.waitFor(() =>
    expect(useThreadsStore.getState().getThreads(roomId)).toMatchObject([
      { rootMessage: { sender: BO, body: "Root" }, replyCount: 3, lastReply: { body: "Text 40" } },
    ]),
  );
});

test("edits, late keys and deletions reach the last reply of a thread that isn't loaded", async () => {
  const { open, arrive, room, roomId } = testChat(texts(1, 1));
  await arrive(...texts(10, 29));
  await open();
  const lastReply = { eventId: "$5", sender: BO, body: "Message not loaded", timestamp: 5 };
  const rootMessage = { eventId: "$1", sender: BO, body: "Root", timestamp: 1 };
  const { addThread, getThread } = useThreadsStore.getState();
  // The summary is put into the store directly, since neither the root nor its last reply is in
  // the loaded history.
  addThread(roomId, { rootEventId: "$1", roomId, rootMessage, lastReply, replyCount: 2, participants: [BO] });
  const shown = () => getThread(roomId, "$1")?.lastReply?.body;

  // Stands for a key that comes late: the client reports an event as decrypted that the room
  // itself doesn't hold.
  room.client.emit(MatrixEventEvent.Decrypted, new MatrixEvent({ ...reply(5), room_id: roomId }));
  await vi.waitFor(() => expect(shown()).toBe("Text 5"));
  // The reply is Bo's, so the edit by another sender must be passed over although it comes first.
  await arrive(edit(40, 5, "Forged", { sender: ME }), edit(41, 5, "New"));
  expect(shown()).toBe("New");
  await arrive(deletion(42, 5));
  // One of two replies is left, but nothing here says what it was, so the last reply is empty
  // rather than wrong.
  expect(getThread(roomId, "$1")).toMatchObject({ replyCount: 1, lastReply: undefined });
});

test("edits and deletions reach rows that the room doesn't hold, and outlast a rebuild", async () => {
  const { arrive, open, rows, roomId } = testChat([text(1), reply(2, "Working")]);
  await arrive(...texts(10, 29));
  const chat = await open();
  await loadAround(chat, "$1");
  const thread = threadKey(roomId, "$1");
  const loaded = { roomId, sender: BO, type: "m.room.message", content: { body: "Working" } };
  // Fills the thread's list as if the thread had loaded its replies by itself. The room holds no
  // events for them, so edits and deletions have to reach the stored rows.
  useTimelineStore.getState().setTimeline(
    thread,
    [2, 3].map((at) => ({ ...loaded, eventId: `$${at}`, timestamp: at })),
  );
  const shown = () => [rows()[0]?.eventId, ...rows(thread).map(says)];
  expect(shown()).toEqual(["$1", "Working", "Working"]);

  // One edit and two deletions at once: reply 2 changes, reply 3 goes, and so does message 1 that
  // was jumped to, which leaves $10 at the top of the chat.
  await arrive(edit(40, 2, "Done"), deletion(41, 3), deletion(42, 1));
  expect(shown()).toEqual(["$10", "Done"]);
  rebuildTimeline(chat);
  expect(shown()).toEqual(["$10", "Done"]);

  // Deletes the edit, not the reply. The stored row no longer has the original text to show, so it
  // is fetched again, and "Working" comes back from the server's history.
  await arrive(deletion(43, 40));
  await vi.waitFor(() => expect(shown()).toEqual(["$10", "Working"]));
  rebuildTimeline(chat);
  expect(shown()).toEqual(["$10", "Working"]);
});

test("a chat that was left at an old message has it again, as it is by now; any other begins anew", async () => {
  const history = [bundling(text(1), edit(5, 1, "Working")), text(2), text(3)];
  const { arrive, leave, open, rows, roomId } = testChat(history);
  // Sets the reading place before closing, because that place decides whether the loaded stretches
  // are taken up at the next opening.
  const leaveAt = (id: string) => {
    scrollPlaces.set(roomId, { id, offset: 0, others: [] });
    leave();
  };
  // The live messages start at 10, so rows with a lower timestamp can only come from the jumps.
  const old = () => rows().flatMap((row) => (row.timestamp < 10 ? says(row) : []));
  await arrive(...texts(10, 29));
  const chat = await open();
  for (const id of ["$1", "$2", "$3"]) await loadAround(chat, id);
  expect(old()).toEqual(["Working", "Text 2", "Text 3"]);

  leaveAt("$2");
  // The server gives out message 1 without its edit from now on, which matches the deletion of $5
  // that arrives while the chat is closed. Message 3 is deleted in the same way and must not
  // return.
  history[0] = text(1);
  await arrive(deletion(40, 3), deletion(41, 5));
  await open();
  await vi.waitFor(() => expect(old()).toEqual(["Text 1", "Text 2"]));
  // $20 is among the live messages, so the old stretches aren't needed to show the place and are
  // dropped.
  leaveAt("$20");
  await open();
  expect(old()).toEqual([]);
});

test("who reads further up keeps the place when a new client takes over, which holds only the latest messages", async () => {
  const joined = event(44, "m.room.member", { membership: "join" }, { state_key: "@cy:server" });
  const history = [...texts(1, 43), joined, ...texts(45, 200)];
  const before = testChat(history);
  const { roomId } = before;
  // The first client holds $21 to $100, with the place at $45 in the middle.
  await before.arrive(...history.slice(20, 100));
  await before.open();
  scrollPlaces.set(roomId, { id: "$45", offset: 0, others: [] });
  before.leave();

  const { arrive, open, rows } = testChat(history, roomId);
  // The new client has the same room ID but only $171 to $200, so it doesn't know the message
  // being read.
  await arrive(...history.slice(170));
  const isThere = () => rows().some(({ eventId }) => eventId === "$45");
  // Collects every state the store goes through, beginning with the rows left from the last visit.
  // A single moment without $45 would add false to the set, even if the message came back before
  // the end.
  const seen = new Set([isThere()]);
  onTestFinished(useTimelineStore.subscribe(() => seen.add(isThere())));
  await open();
  expect([...seen]).toEqual([true]);
  // Both ends are needed: $44, just above the place, and $200, the newest message.
  expect(rows().map(({ eventId }) => eventId)).toEqual(expect.arrayContaining(["$44", "$200"]));
});
