import { ClientEvent, createClient, KnownMembership, Room, RoomEvent, SyncState } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { pause } from "../app/waiting/pause.ts";
import { deleteChat } from "./deleteChat.ts";

test("a chat deleted while only the kept list shows is forgotten once its leaving has come, not before", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs" });
  const synced = vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(false);
  const leave = vi.spyOn(client, "leave").mockResolvedValue({});
  const forget = vi.spyOn(client, "forget").mockResolvedValue({});
  const deletion = deleteChat(client, { roomId: "!chat:hs", isSelf: false });
  await pause(0);
  expect(leave).not.toHaveBeenCalled();

  const room = new Room("!chat:hs", client, "@me:hs");
  room.updateMyMembership(KnownMembership.Join);
  client.store.storeRoom(room);
  synced.mockReturnValue(true);
  client.emit(ClientEvent.Sync, SyncState.Syncing, SyncState.Prepared);
  await pause(0);
  expect(leave).toHaveBeenCalled();
  expect(forget).not.toHaveBeenCalled();

  room.updateMyMembership(KnownMembership.Leave);
  client.emit(RoomEvent.MyMembership, room, KnownMembership.Leave);
  await deletion;
  expect(forget).toHaveBeenCalled();
});
