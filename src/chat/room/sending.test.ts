/*
 * These tests follow a message from the moment it is submitted until its row settles, in a test
 * room whose client has its sendMessage replaced. Events are fed in with arrive, and the rows that
 * result are read back with rows. Where the queue itself matters, startSending and a Syncing event
 * come before the first submission. Sending goes on in the background, so the tests wait for a
 * row's sendStatus before they look further.
 */
import { ClientEvent, RoomEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { deleteMessage } from "../../media/sending/deleteMessage.ts";
import { startSending } from "../../media/sending/startSending.ts";
import { submitMessage } from "../../media/sending/submitMessage.ts";
import { deletion, edit, ME, text } from "../../model/rooms/testRoom.ts";
import { rebuildTimeline } from "./rebuildTimeline.ts";
import { testChat } from "./testChat.ts";

test("what the server took and the syncs skipped doesn't wait for its echo for ever", async () => {
  const { room, roomId, arrive, rows, open } = testChat();
  const { client } = room;
  const sync = () => client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Syncing);
  const sends = vi.spyOn(client, "sendMessage");
  // Answers are handed out in order of sending: the edit becomes $2 and the new message $3.
  // Neither event is ever brought to the room, so no echo can settle them.
  sends.mockResolvedValueOnce({ event_id: "$2" }).mockResolvedValueOnce({ event_id: "$3" });
  await arrive(text(1, "First", {}, { sender: ME }));
  const chat = await open();
  startSending(client);
  sync();

  submitMessage({ roomId, text: { body: "From here" }, editing: rows()[0] });
  submitMessage({ roomId, text: { body: "Skipped" } });
  await vi.waitUntil(() => rows()[1]?.sendStatus === "sent");
  // This one may have begun before the answer.
  sync();
  expect(rows()[1]?.sendStatus).toBe("sent");
  // This sync surely began after the answer, so the row gives up its wait, takes the server's ID
  // and loses its status.
  sync();
  expect(rows()[1]).toMatchObject({ eventId: "$3" });
  expect(rows()[1]?.sendStatus).toBeUndefined();

  // The edit sent from here had no echo either. Row 0 must still show the later words from another
  // device, not "From here".
  await arrive(edit(4, 1, "From the phone", { sender: ME }));
  rebuildTimeline(chat);
  expect(rows()[0]?.editedContent?.body).toBe("From the phone");
});

test("what had to wait stands below all that the server got before it, as soon as that is known", async () => {
  const { room, roomId, arrive, rows, open } = testChat();
  await open();
  startSending(room.client);
  room.client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Syncing);
  vi.spyOn(room.client, "sendMessage").mockResolvedValueOnce({ event_id: "$2" });
  submitMessage({ roomId, text: { body: "Late" } });
  await vi.waitUntil(() => rows()[0]?.sendStatus === "sent");
  // As the client tells of its rooms.
  room.on(RoomEvent.Timeline, (...news) => void room.client.emit(RoomEvent.Timeline, ...news));
  const now = Date.now();
  // The server's times lie 10 and 20 seconds ahead of the local clock. By its local time "Late"
  // would stand first; only the time of its echo, $2, puts it below "Meanwhile". No rebuild is
  // asked for before the rows are read.
  await arrive(text(1, "Meanwhile", {}, { origin_server_ts: now + 10_000 }));
  await arrive(text(2, "Late", {}, { sender: ME, origin_server_ts: now + 20_000 }));
  expect(rows().map(({ content }) => content.body)).toEqual(["Meanwhile", "Late"]);
});

test("new words for a message that is deleted meanwhile stay with their writer, and an answer quotes nothing of it", async () => {
  const { room, roomId, arrive, rows, open } = testChat();
  await arrive(text(1, "First", {}, { sender: ME }));
  await open();
  // Taken before the deletion, this row still holds the old words when the chat no longer shows
  // it.
  const [editing] = rows();
  await arrive(deletion(2, 1));
  expect(rows()).toEqual([]);
  // The refusal is thrown at once, so the caller still has the text.
  expect(() => submitMessage({ roomId, text: { body: "Better" }, editing })).toThrow("deleted");

  vi.spyOn(room.client, "getSyncState").mockReturnValue(SyncState.Syncing);
  vi.spyOn(room.client, "sendMessage").mockResolvedValue({ event_id: "$3" });
  submitMessage({ roomId, text: { body: "Why?" }, replyTo: editing });
  // The reply names $1 by ID alone; none of the words that the stale row still carries may appear
  // in it.
  expect(rows().map(({ content }) => content)).toEqual([
    { msgtype: "m.text", body: "Why?", "m.relates_to": { "m.in_reply_to": { event_id: "$1" } } },
  ]);
});

test("a failed text that the device had no room for says that a reload loses it", async () => {
  const { room, roomId, rows, open } = testChat();
  await open();
  startSending(room.client);
  room.client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Syncing);
  vi.spyOn(room.client, "sendMessage").mockRejectedValue(new Error("No network"));
  vi.spyOn(console, "error").mockReturnValue();

  submitMessage({ roomId, text: { body: "Kept" } });
  // Storage fails only while "Unkept" is submitted: "Kept" was saved before, and the mock is gone
  // right after.
  const full = vi.spyOn(localStorage, "setItem").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  submitMessage({ roomId, text: { body: "Unkept" } });
  full.mockRestore();
  await vi.waitUntil(() => rows()[0]?.sendStatus === "failed");
  expect(rows()[0]?.notSavedLocally).toBeUndefined();
  // With "Kept" deleted, "Unkept" moves up to row 0, which the lines below then check.
  await deleteMessage(roomId, rows()[0]?.eventId ?? "");
  await vi.waitUntil(() => rows()[0]?.sendStatus === "failed");
  expect(rows()[0]).toMatchObject({ content: { body: "Unkept" }, notSavedLocally: true });
});
