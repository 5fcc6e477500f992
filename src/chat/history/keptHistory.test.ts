/*
 * Runs the saving, restoring, searching and forgetting of kept chat history against an in-memory
 * IndexedDB and real SDK rooms. A typical test keeps some events through one room, then opens a
 * second room for the same ID, so that only the database carries anything over. Numbers double as
 * time: message 7 has the ID $7 and the timestamp 7, so the expected order can be read from the
 * IDs. The tests share the database and the maps of keptHistoryState, which is why both are
 * cleared before each one.
 */
import "fake-indexeddb/auto";
import { createClient, type IEvent, type MatrixClient, Room } from "matrix-js-sdk";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { openHistoryDb, signedOutHistoryUsers } from "../../model/messages/history/historyDatabase.ts";
import { findOnDevice } from "../../model/messages/search/findOnDevice.ts";
import { forgetKeptHistory } from "./keptHistory.ts";
import { forgetHistoryState, historySaveTimers } from "./keptHistoryState.ts";
import { restoreHistoryOnOpen, restoreOlderHistory } from "./restoreHistory.ts";
import { HISTORY_MAX_COUNTED_EVENTS, saveRoomHistory, scheduleHistorySave } from "./saveHistory.ts";

const ME = "@me:server";
const ROOM = "!room:server";

type RawEvent = Partial<IEvent>;

/**
 * The given fields come last and replace whole defaults: a content passed in is not merged with
 * the text content here.
 */
const message = (number: number, fields: RawEvent = {}): RawEvent => ({
  event_id: `$${number}`,
  type: "m.room.message",
  sender: ME,
  room_id: ROOM,
  origin_server_ts: number,
  content: { msgtype: "m.text", body: `Message ${number}` },
  ...fields,
});
const reaction = (number: number): RawEvent =>
  message(number, {
    type: "m.reaction",
    content: { "m.relates_to": { rel_type: "m.annotation", event_id: "$1", key: "👍" } },
  });
/**
 * Both ends are included: messages(130, 140) makes 11 events.
 */
const messages = (from: number, to: number): RawEvent[] =>
  Array.from({ length: to - from + 1 }, (_, index) => message(from + index));

/** The page as it is after a reload, with what the first sync brought. */
async function openRoom(events: RawEvent[]): Promise<{ client: MatrixClient; room: Room }> {
  // A reload empties these maps. With the fingerprints of an earlier save left in place, the next
  // save would skip events as already written.
  forgetHistoryState(ME);
  const client = createClient({ baseUrl: "https://server", userId: ME });
  const room = new Room(ROOM, client, ME);
  client.store.storeRoom(room);
  await room.addLiveEvents(events.map(client.getEventMapper()), { addToState: false });
  return { client, room };
}

async function keep(events: RawEvent[]): Promise<void> {
  await saveRoomHistory(ME, (await openRoom(events)).room);
}

const shown = (room: Room) =>
  room
    .getLiveTimeline()
    .getEvents()
    .map((event) => event.getId());
const ids = (from: number, to: number) => messages(from, to).map(({ event_id }) => event_id);

/**
 * Goes to the store directly, so that a save is checked without the app's own reading code. The
 * index gives the events by time, not in the order they were written.
 */
async function keptIds(): Promise<string[]> {
  const database = await openHistoryDb(ME);
  return new Promise((resolve) => {
    const request = database.transaction("events").objectStore("events").index("room_ts").getAll();
    request.addEventListener("success", () => resolve(request.result.map(({ raw }: { raw: IEvent }) => raw.event_id)));
  });
}

beforeEach(async () => {
  await forgetKeptHistory(ME);
  // Forgetting also marks the user as signed out, and openHistoryDb rejects for such users until
  // the mark is gone.
  signedOutHistoryUsers.clear();
});
afterEach(() => vi.useRealTimers());

describe("opening a chat", () => {
  test("leaves out what was deleted while the app was closed", async () => {
    await keep(messages(1, 4));
    // Message 2 isn't among the synced events. Only the redaction names it, and restoring has to
    // take the ID from there, since the stored copy is still whole.
    const { client, room } = await openRoom([message(4), message(5, { type: "m.room.redaction", redacts: "$2" })]);
    await restoreHistoryOnOpen(client, room);
    expect(shown(room)).toEqual(["$1", "$3", "$4", "$5"]);
  });

  test("misses none of those that came in at once", async () => {
    // $3 is stamped 4 and $4 is stamped 3, so the oldest synced event, $4, is older by the clock
    // than the kept $3. Reading only what is stamped before $4 would lose $3.
    const [early, late] = [message(3, { origin_server_ts: 4 }), message(4, { origin_server_ts: 3 })];
    await keep([...messages(1, 2), early, late, message(5)]);
    const { client, room } = await openRoom([late, message(5)]);
    await restoreHistoryOnOpen(client, room);
    expect(shown(room)).toEqual(ids(1, 5));
  });

  test("puts nothing in front of a timeline that a sync with a gap began meanwhile", async () => {
    await keep(messages(1, 4));
    const { client, room } = await openRoom([message(4)]);
    // Not awaited yet: the restore has already taken hold of the live timeline and now waits for
    // the database, so the reset below falls in the middle of it.
    const restoring = restoreHistoryOnOpen(client, room);
    room.resetLiveTimeline("before-the-gap", null);
    expect(await restoring).toBe(0);
    expect(shown(room)).toEqual([]);
  });

  test("shows the kept messages before the synced ones, and further ones on request", async () => {
    await keep(messages(1, 130));
    const { client, room } = await openRoom(messages(130, 140));
    // Message 130 is both kept and synced and must not come twice. That leaves 129 to put back: 70
    // to 129 now, then 20 to 69, then the last 19.
    expect(await restoreHistoryOnOpen(client, room)).toBe(60);
    expect(shown(room)).toEqual(ids(70, 140));
    expect(await restoreOlderHistory(client, room)).toBe(50);
    expect(await restoreOlderHistory(client, room)).toBe(19);
    expect(shown(room)).toEqual(ids(1, 140));
    expect(await restoreOlderHistory(client, room)).toBe(0);
    // The first 0 also forgot the restore point, so this call takes another way: it answers before
    // it reads anything.
    expect(await restoreOlderHistory(client, room)).toBe(0);
  });

  test("shows no kept messages across a gap, and the next save begins anew", async () => {
    await keep(messages(1, 20));
    const { client, room } = await openRoom(messages(50, 60));
    expect(await restoreHistoryOnOpen(client, room)).toBe(0);
    // No stored key is in the live timeline, so this save deletes messages 1 to 20 before it
    // writes its own.
    await saveRoomHistory(ME, room);
    expect(await keptIds()).toEqual(ids(50, 60));
  });
});

/**
 * The body with the asterisk is the fallback for clients that don't know edits. The text that
 * counts is in m.new_content.
 */
const edit = (number: number, edited: number, body: string, fields: RawEvent = {}): RawEvent =>
  message(number, {
    content: {
      msgtype: "m.text",
      body: `* ${body}`,
      "m.new_content": { msgtype: "m.text", body },
      "m.relates_to": { rel_type: "m.replace", event_id: `$${edited}` },
    },
    ...fields,
  });
/**
 * Gives the ID of the message found with its text, so an edited message appears under its own ID
 * and not under that of the edit.
 */
const find = async (room: Room, wanted: string) =>
  (await findOnDevice(room, wanted, new AbortController().signal)).map(({ eventId, body }) => `${eventId} ${body}`);

describe("the search finds in a chat that wasn't opened", () => {
  test("what is kept, as it reads by now", async () => {
    await keep([...messages(1, 70), edit(71, 2, "Kept edit"), message(72)]);
    // Only message 72 is both kept and synced, which joins the two without a gap. The rest changes
    // kept messages from outside the store: a deletion, an edit by the sender, and one by somebody
    // else.
    const { room } = await openRoom([
      message(72),
      message(73, { type: "m.room.redaction", redacts: "$3" }),
      edit(74, 4, "**New** edit"),
      edit(75, 5, "Forged edit", { sender: "@bo:server" }),
    ]);
    expect(await find(room, "edit")).toEqual(["$4 **New** edit", "$2 Kept edit"]);
    expect(await find(room, "new edit")).toEqual(["$4 **New** edit"]);
    expect(await find(room, "message 72")).toEqual(["$72 Message 72"]);
    for (const gone of ["message 2", "message 3", "message 4"]) expect(await find(room, gone)).not.toContain(gone);
    // The edit came from another user than the message, so the old text stands.
    expect(await find(room, "message 5")).toContain("$5 Message 5");
    // Comes in after several searches of the same room, so a result held from before would miss
    // it.
    await room.addLiveEvents([message(76, { content: { body: "News" } })].map(room.client.getEventMapper()), {
      addToState: false,
    });
    expect(await find(room, "news")).toEqual(["$76 News"]);
  });

  test("nothing from before a gap, in which it may have been deleted", async () => {
    await keep(messages(1, 20));
    const { room } = await openRoom(messages(50, 52));
    expect(await find(room, "message")).toEqual(["$52 Message 52", "$51 Message 51", "$50 Message 50"]);
  });
});

describe("saving", () => {
  test("keeps the newest messages, and what came in between them", async () => {
    const last = HISTORY_MAX_COUNTED_EVENTS + 20;
    // Of 1020 messages the newest 1000 are 21 to 1020. The reaction at 500.5 lies between them and
    // stays without counting, which makes 1001 events. The one at 10.5 is older than message 21
    // and goes.
    await keep([...messages(1, 10), reaction(10.5), ...messages(11, 500), reaction(500.5), ...messages(501, last)]);
    const kept = await keptIds();
    expect(kept).toHaveLength(HISTORY_MAX_COUNTED_EVENTS + 1);
    expect(kept[0]).toBe("$21");
    expect(kept).toContain("$500.5");
  });

  test("drops what was taken back", async () => {
    await keep(messages(1, 3));
    // The room holds only messages 3 and 4 this time. Message 1 stays in the store because 3 is
    // known there, and the redaction itself is kept like other events.
    await keep([message(3), message(4, { type: "m.room.redaction", redacts: "$2", content: {} })]);
    expect(await keptIds()).toEqual(["$1", "$3", "$4"]);
  });

  test("waits for a pause, and never begins for a user who signed out", async () => {
    const { client, room } = await openRoom(messages(1, 3));
    // Only these two are faked: the test goes on to await the database, which must not depend on a
    // clock that stands still.
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    scheduleHistorySave(client, room);
    vi.advanceTimersByTime(1500);
    scheduleHistorySave(client, room);
    vi.advanceTimersByTime(1500);
    // 3000 ms after the first request the save is still pending, because the second one, at 1500
    // ms, moved it to 3500 ms.
    expect(historySaveTimers.size).toBe(1);

    await forgetKeptHistory(ME);
    expect(vi.getTimerCount()).toBe(0);
    // The user is marked as signed out by now, so no timer may be set that would bring the
    // database back.
    scheduleHistorySave(client, room);
    expect(historySaveTimers.size).toBe(0);
    await expect(openHistoryDb(ME)).rejects.toThrow("This account signed out");
  });
});
