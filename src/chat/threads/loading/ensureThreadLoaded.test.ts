/*
 * Runs the thread loader against a test room and spies on its requests, to check where paging
 * stops, and that it goes on after a failure.
 */
import { expect, test, vi } from "vitest";
import { pause } from "../../../app/waiting/pause.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { openChatRoomIds } from "../../../model/rooms/openChatRoomIds.ts";
import { relating, testRoom, text } from "../../../model/rooms/testRoom.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { ensureThreadLoaded } from "./ensureThreadLoaded.ts";

const reply = (number: number) => text(number, `Text ${number}`, relating("m.thread", 1));

function thread(replies: number) {
  const { room, roomId, rows } = testRoom([text(1), ...Array.from({ length: replies }, (_, at) => reply(at + 2))]);
  return {
    roomId,
    load: () => ensureThreadLoaded(roomId, "$1"),
    asking: vi.spyOn(room.client.http, "authedRequest"),
    status: () => useThreadsStore.getState().getFetchStatus(roomId, "$1"),
    first: () => rows(threadKey(roomId, "$1")).find(({ eventId }) => eventId !== "$1")?.eventId,
  };
}

// The six first pages hold 20 + 5 × 100 = 520 replies. Of $2 to $701 that leaves $182 as the
// oldest one read, and the status "idle" lets a later call load again.
test("a long thread is read to its first reply for as long as its chat is open, also after a lost line", async () => {
  const { roomId, load, asking, status, first } = thread(700);
  await load();
  expect([first(), status()]).toEqual(["$182", "idle"]);

  openChatRoomIds.add(roomId);
  // Only one request fails, so the call after it starts over and gets to $2.
  asking.mockRejectedValueOnce(new Error("Offline"));
  await expect(load()).rejects.toThrow("Offline");
  await load();
  expect([first(), status()]).toEqual(["$2", "loaded"]);
});

test("a server that gives the same replies again and again isn't asked for ever", async () => {
  const { roomId, load, asking, status } = thread(0);
  // With the chat open, the page limit can't end the loop; only the repeated `next_batch` can.
  openChatRoomIds.add(roomId);
  asking.mockImplementation(async () => {
    await pause(0);
    return { chunk: [reply(2)], next_batch: "again" };
  });
  await load();
  expect(status()).toBe("loaded");
});
