/*
 * Plays paging back, gaps after a sync and jumps through an open test chat, and compares the rows
 * shown with the history they come from. Each test opens on a slice of a numbered history and lets
 * the rest be loaded or missed. In most of them an event's number is its place in the array plus
 * one, so the expected ranges can be counted out.
 */
import { Direction, type IEvent } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { scrollPlaces } from "../../../messages/list/scrolling/scrollPlaces.ts";
import { BO, bundling, deletion, edit, event, type RawEvent, text, texts } from "../../../model/rooms/testRoom.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { loadAround } from "../jump/loadAround.ts";
import { testChat } from "../testChat.ts";
import { loadOlderMessages } from "./loadOlderMessages.ts";

const named = (displayname: string) => ({ membership: "join", displayname });
const ids = (events: RawEvent[]) => events.map(({ event_id }) => event_id);

/** The chat is open on the events between two places of the history. */
async function openAt(history: RawEvent[], from: number, to = history.length) {
  const made = testChat(history);
  // The token is a place in the history: with 80, paging back goes on with event 80, as the slice
  // begins at 81.
  made.room.getLiveTimeline().setPaginationToken(String(from), Direction.Backward);
  await made.arrive(...history.slice(from, to));
  // A sync that skips events: after 100, missUntil(160) begins a new live timeline with 141 to
  // 160, and 101 to 140 are missing.
  const missUntil = async (end: number) => {
    made.room.resetLiveTimeline(String(end - 20), "forwards");
    await made.arrive(...history.slice(end - 20, end));
  };
  return { ...made, chat: await made.open(), missUntil, shown: () => made.rows().map(({ eventId }) => eventId) };
}

test("one load goes on through edits until there is something to see, and the last one says so", async () => {
  const edits = Array.from({ length: 200 }, (_, at) => edit(301 + at, 300, `Step ${at}`));
  const { chat, requests, shown } = await openAt([...texts(1, 300), ...edits, ...texts(501, 520)], 500);
  expect(await loadOlderMessages(chat)).toBe("more");
  // The first 30 are edits 471 to 500 and add no row. The next 240 reach back to 231, which gives
  // 70 new rows where 15 were wanted.
  expect(requests.filter((request) => request.startsWith("messages"))).toEqual(["messages 30", "messages 240"]);
  expect(shown()).toEqual(ids([...texts(231, 300), ...texts(501, 520)]));

  while ((await loadOlderMessages(chat)) === "more");
  expect(shown()).toHaveLength(320);
  // Once the start is reached, a further call must answer without asking the server.
  const asked = requests.length;
  expect(await loadOlderMessages(chat)).toBe("ended");
  expect(requests).toHaveLength(asked);
});

test("a timeline without a token asks the server where to go on", async () => {
  const { chat, room, requests, shown } = await openAt(texts(1, 100), 80);
  room.getLiveTimeline().setPaginationToken(null, Direction.Backward);
  await loadOlderMessages(chat);
  // The context of the oldest event held, $81, yields the token; the page of 30 then brings 51 to
  // 80.
  expect(requests).toEqual(["context $81", "messages 30"]);
  expect(shown()).toEqual(ids(texts(51, 100)));
});

test("two gaps in a row are filled, with a deletion in one of them, and paging goes on behind them", async () => {
  const history = [...texts(1, 130), deletion(131, 90), ...texts(132, 220)];
  const { chat, room, missUntil, shown } = await openAt(history, 80, 100);
  await missUntil(160);
  await missUntil(220);
  // 138 rows are 9, 40 and 89: message 90 is gone, and its deletion 131 has no row.
  await vi.waitFor(
    () => expect(shown().slice(-138)).toEqual(ids([...texts(81, 89), ...texts(91, 130), ...texts(132, 220)])),
    2000,
  );
  expect(room.getUnfilteredTimelineSet().getTimelines()).toHaveLength(1);

  while ((await loadOlderMessages(chat)) === "more");
  // Compares events, not rows, so the deletion counts too, and one that was lost or came twice in
  // the merging would show.
  expect(
    ids(
      room
        .getLiveTimeline()
        .getEvents()
        .map(({ event }) => event),
    ),
  ).toEqual(ids(history));
});

test("who changed their name before two gaps keeps the new one", async () => {
  // A member event that is taken for an old one is read by its prev_content, and the name would
  // fall back to "bo".
  const unsigned = { prev_content: named("bo") };
  const renamed = event(90, "m.room.member", named("Bob Baker"), { state_key: BO, unsigned });
  const { room, missUntil, shown } = await openAt([...texts(1, 89), renamed, ...texts(91, 220)], 80, 100);
  const change = room.findEventById("$90");
  if (change) room.currentState.setStateEvents([change]);
  for (const end of [160, 220]) {
    await missUntil(end);
    // $139 and $199 lie in the skipped parts, so each gap has been filled before the test goes on.
    await vi.waitFor(() => expect(shown()).toContain(`$${end - 21}`), 2000);
  }
  expect(room.getMember(BO)?.name).toBe("Bob Baker");
});

test("a gap too long to fill doesn't stay between the rows, nor in a thread", async () => {
  const { roomId, missUntil, shown } = await openAt(texts(1, 500), 0, 20);
  const { getFetchStatus, setFetchStatus } = useThreadsStore.getState();
  setFetchStatus(roomId, "$1", "loaded");
  await missUntil(500);
  // Five pages of 50 before 481 reach back to 231. The gap down to 21 stays open, so 1 to 20 are
  // dropped.
  await vi.waitFor(() => expect(shown()).toEqual(ids(texts(231, 500))), 2000);
  expect(getFetchStatus(roomId, "$1")).toBe("idle");
});

test.each([
  ["in the loaded history", 0],
  ["around a message that was jumped to", 100],
])("what somebody reads %s stays above a gap too long to fill, as it is by now", async (_, from) => {
  const renamed = event(40, "m.room.name", { name: "Harbour" }, { state_key: "" });
  const history = [...texts(1, 39), renamed, ...texts(41, 500)];
  const { chat, roomId, missUntil, rows, shown } = await openAt(history, from, from + 60);
  await loadAround(chat, "$42");
  scrollPlaces.set(roomId, { id: "$42", offset: 0, others: [] });
  // Changed only after the jump has loaded them: the chat can learn of the deletion and the edit
  // by asking the server again.
  history[43] = event(44, "m.room.message", {}, { unsigned: { redacted_because: deletion(600, 44) as IEvent } });
  history[44] = bundling(text(45), edit(601, 45, "New"));
  await missUntil(500);
  // A jump brings messages alone, so the room's new name at 40 is there only if it was loaded
  // before.
  const isMessage = ({ event_id }: RawEvent) => event_id !== "$44" && (from === 0 || event_id !== "$40");
  // These are 17 to 67: $42 with 25 events on either side.
  const kept = history.slice(16, 67).filter(isMessage);
  await vi.waitFor(() => expect(shown()).toEqual(ids([...kept, ...texts(231, 500)])), 2000);
  expect(rows().find(({ eventId }) => eventId === "$45")?.editedContent?.body).toBe("New");
  expect(rows().flatMap((row) => (row.gapBelow ? row.eventId : []))).toEqual(["$67"]);
});

test("a chat of 10,000 events is read back to its start, each message once and in order", async () => {
  // Each message is followed by three edits of it: 2, 3 and 4 change 1. That leaves 2,500 rows.
  const history = texts(1, 10_000).map((raw, at) => (at % 4 === 0 ? raw : edit(at + 1, at + 1 - (at % 4), "Edited")));
  const { chat, shown } = await openAt(history, 9980);
  while ((await loadOlderMessages(chat)) === "more");
  expect(shown()).toEqual(ids(history.filter((_, at) => at % 4 === 0)));
}, 60_000);
