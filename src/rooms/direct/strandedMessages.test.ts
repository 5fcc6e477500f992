import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { newOwnMessage, ownMessages } from "../../media/sending/own/ownMessages.ts";
import { moveStrandedMessages } from "./strandedMessages.ts";

const ME = "@me:hs";
const BO = "@bo:hs";

test.each([
  ["an encrypted chat", true, "!now"],
  ["a chat in clear", false, "!left"],
])("what waits for a chat that was left, when its person is in %s", async (_, encrypted, waitsIn) => {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  const addRoom = async (roomId: string, mine: KnownMembership, isEncrypted: boolean) => {
    const room = new Room(roomId, client, ME);
    const event = (type: string, content: object, state_key: string) =>
      new MatrixEvent({ type, content, state_key, sender: ME, room_id: roomId, event_id: `$${type}${state_key}` });
    await room.addLiveEvents(
      [
        event("m.room.create", { tamsel_pending_invitee: BO }, ""),
        event("m.room.member", { membership: mine }, ME),
        event("m.room.member", { membership: mine }, BO),
        ...(isEncrypted ? [event("m.room.encryption", { algorithm: "m.megolm.v1.aes-sha2" }, "")] : []),
      ],
      { addToState: true },
    );
    room.updateMyMembership(mine);
    client.store.storeRoom(room);
  };
  await addRoom("!left", KnownMembership.Leave, true);
  await addRoom("!now", KnownMembership.Join, encrypted);
  vi.spyOn(client, "sendMessage").mockReturnValue(new Promise(() => {}));
  ownMessages.clear();
  const content = { msgtype: "m.text", body: "From the tunnel" };
  ownMessages.set("m1.1", newOwnMessage("m1.1", { roomId: "!left", sender: ME, content, timestamp: 1 }));

  moveStrandedMessages(client);
  expect([...ownMessages.values()].map(({ row }) => [row.roomId, row.content])).toEqual([[waitsIn, content]]);
});
