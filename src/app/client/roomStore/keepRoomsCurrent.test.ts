/*
 * Feeds a client with made-up events and syncs, and counts how often its store is saved. The clock
 * is fake, so minutes of traffic pass at once and the rests between saves can be checked exactly.
 */
import { ClientEvent, createClient, MatrixEvent, Room, RoomEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { saveRoomsSooner } from "./keepRoomsCurrent.ts";

function account(rooms: number) {
  vi.useFakeTimers();
  const client = createClient({ baseUrl: "https://server", userId: "@me:server" });
  const room = new Room("!a:server", client, "@me:server");
  // A planned save is skipped while the client isn't running.
  client.clientRunning = true;
  // Only the number of rooms matters here, as it sets the rest between two saves.
  vi.spyOn(client, "getRooms").mockReturnValue(Array.from({ length: rooms }, () => room));
  const save = vi.spyOn(client.store, "save");
  saveRoomsSooner(client);

  async function sync(news: "sent" | "received" | "pinned", thenMs: number): Promise<void> {
    const data = { liveEvent: true, timeline: room.getLiveTimeline() };
    if (news === "pinned") client.emit(RoomEvent.Tags, new MatrixEvent(), room);
    else client.emit(RoomEvent.Timeline, new MatrixEvent(), room, false, false, data);
    // An echo without a status counts as sent, and outranks the news of the line before.
    if (news === "sent") client.emit(RoomEvent.LocalEchoUpdated, new MatrixEvent(), room);
    client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Syncing);
    await vi.advanceTimersByTimeAsync(thenMs);
  }
  return { save, sync };
}

test("a large, busy account is saved seldom, but soon after the user has sent something", async () => {
  const { save, sync } = account(1000);
  // The first save comes after 1 s. A thousand rooms then rest 100 s, so the second comes at 102 s
  // and a third would at 203.
  for (let second = 0; second < 150; second += 1) await sync("received", 1000);
  expect(save).toHaveBeenCalledTimes(2);
  // For sent news the rest is 10 s and long over, so only the delay of one second remains.
  await sync("sent", 1000);
  expect(save).toHaveBeenCalledTimes(3);
});

test("a chat that is pinned is saved though nobody writes", async () => {
  const { save, sync } = account(1);
  await sync("pinned", 2000);
  expect(save).toHaveBeenCalledTimes(1);
});

test("what arrives during a slow save is saved after it", async () => {
  const { save, sync } = account(1);
  const slow = Promise.withResolvers<void>();
  save.mockReturnValueOnce(slow.promise);
  await sync("sent", 2000);
  // This save falls due while the first still runs, and queues behind it.
  await sync("sent", 2000);
  expect(save).toHaveBeenCalledTimes(1);
  slow.resolve();
  await vi.advanceTimersByTimeAsync(0);
  expect(save).toHaveBeenCalledTimes(2);
});
