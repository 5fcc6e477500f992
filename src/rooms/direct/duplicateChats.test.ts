import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { dropDuplicateDMs } from "./duplicateChats.ts";

const ME = "@me:hs";
const BO = "@bo:hs";

test("of the chats that waited for somebody, the empty ones go, and what the user has written stays", async () => {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  function waitingChat(roomId: string, written: object[] = []): void {
    const room = new Room(roomId, client, ME);
    const event = (type: string, content: object, state_key?: string) =>
      new MatrixEvent({ type, content, state_key, sender: ME, room_id: roomId, event_id: `$${type}${state_key}` });
    room.currentState.setStateEvents([
      event("m.room.create", { tamsel_pending_invitee: BO }, ""),
      event("m.room.member", { membership: "join" }, ME),
      event("m.room.member", { membership: "invite" }, BO),
    ]);
    room.updateMyMembership(KnownMembership.Join);
    const messages = written.map((content) => event("m.room.message", content));
    void room.addLiveEvents(messages, { addToState: false });
    client.store.storeRoom(room);
  }
  waitingChat("!empty");
  waitingChat("!written", [{ msgtype: "m.text", body: "The key is under the mat" }]);
  const kick = vi.spyOn(client, "kick").mockResolvedValue({});
  const leave = vi.spyOn(client, "leave").mockResolvedValue({});
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);

  await dropDuplicateDMs(client, BO, "!kept");
  expect(kick.mock.calls).toEqual([
    ["!empty", BO],
    ["!written", BO],
  ]);
  expect(leave.mock.calls).toEqual([["!empty"]]);
});
