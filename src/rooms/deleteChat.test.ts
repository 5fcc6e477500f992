/*
 * Checks the order and the reach of leaving a chat, on a real client whose `leave` and `forget`
 * are stubs. The first test plays the server by hand and stops `deleteChat` at each of its two
 * waits: for the first sync, then for the leaving to come back. The second builds three rooms that
 * replace one another and leaves the newest.
 */
import { ClientEvent, createClient, KnownMembership, MatrixEvent, Room, RoomEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { pause } from "../app/waiting/pause.ts";
import { deleteChat, leaveChat } from "./deleteChat.ts";

test("a chat deleted while only the kept list shows is forgotten once its leaving has come, not before", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  const synced = vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(false);
  const leave = vi.spyOn(client, "leave").mockResolvedValue({});
  const forget = vi.spyOn(client, "forget").mockResolvedValue({});
  const deletion = deleteChat(client, { roomId: "!chat:hs", isSelf: false });
  await pause(0);
  expect(leave).not.toHaveBeenCalled();

  const room = new Room("!chat:hs", client, "@me:hs");
  // While this says joined, the first check in `untilLeft` can't end the wait at once.
  room.updateMyMembership(KnownMembership.Join);
  client.store.storeRoom(room);
  synced.mockReturnValue(true);
  client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Prepared);
  await pause(0);
  expect(leave).toHaveBeenCalled();
  // The answer to `leave` isn't enough: `untilLeft` still finds the user joined.
  expect(forget).not.toHaveBeenCalled();

  // Set before the event goes out, since `untilLeft` reads the membership from the room and not
  // from what the event carries.
  room.updateMyMembership(KnownMembership.Leave);
  client.emit(RoomEvent.MyMembership, room, KnownMembership.Leave);
  await deletion;
  expect(forget).toHaveBeenCalled();
});

test("whoever leaves a chat also leaves those that it has replaced: each would show up in its place", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  const leave = vi.spyOn(client, "leave").mockResolvedValue({});
  const chain = ["!first", "!second", "!now"];
  for (const [place, roomId] of chain.entries()) {
    const room = new Room(roomId, client, "@me:hs");
    const state = (type: string, content: object) =>
      new MatrixEvent({ type, content, state_key: "", sender: "@me:hs", room_id: roomId, event_id: `$${type}` });
    // "!second" points back to "!first" and on to "!now"; at both ends of the chain the missing
    // neighbour is undefined.
    room.currentState.setStateEvents([
      state("m.room.create", { predecessor: { room_id: chain[place - 1] } }),
      state("m.room.tombstone", { replacement_room: chain[place + 1] }),
    ]);
    room.updateMyMembership(KnownMembership.Join);
    client.store.storeRoom(room);
  }
  await leaveChat(client, "!now");
  expect(leave.mock.calls.map(([roomId]) => roomId).toSorted()).toEqual(chain.toSorted());
});
