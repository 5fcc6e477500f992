import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { newOwnMessage, ownMessages } from "../../media/sending/own/ownMessages.ts";
import { openChatRoomIds } from "../../model/rooms/openChatRoomIds.ts";
import { getDraft, saveDraft } from "../../model/unsent/drafts.ts";
import { moveStrandedMessages } from "./strandedMessages.ts";

const ME = "@me:hs";
const BO = "@bo:hs";

function makeClient() {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  const addRoom = async (roomId: string, mine: KnownMembership, isEncrypted = true) => {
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
  ownMessages.clear();
  localStorage.clear();
  useSessionStore.setState({ userId: ME });
  return { client, addRoom };
}

test.each([
  ["an encrypted chat", true, "!now"],
  ["a chat in clear", false, "!left"],
])("what waits for a chat that was left, when its person is in %s", async (_, encrypted, waitsIn) => {
  const { client, addRoom } = makeClient();
  await addRoom("!left", KnownMembership.Leave);
  await addRoom("!now", KnownMembership.Join, encrypted);
  vi.spyOn(client, "sendMessage").mockReturnValue(new Promise(() => {}));
  const content = { msgtype: "m.text", body: "From the tunnel" };
  ownMessages.set("m1.1", newOwnMessage("m1.1", { roomId: "!left", sender: ME, content, timestamp: 1 }));
  saveDraft(ME, "!left", { text: "And", mentions: [] });

  moveStrandedMessages(client);
  expect([...ownMessages.values()].map(({ row }) => [row.roomId, row.content])).toEqual([[waitsIn, content]]);
  await vi.waitFor(() => expect(getDraft(ME, waitsIn)?.text).toBe("And"));
});

test("what is half written in a chat that another stands for goes on there, once its user is elsewhere", async () => {
  const { client, addRoom } = makeClient();
  client.store.storeAccountDataEvents([new MatrixEvent({ type: "m.direct", content: { [BO]: ["!1", "!2"] } })]);
  await addRoom("!1", KnownMembership.Join);
  await addRoom("!2", KnownMembership.Join);
  saveDraft(ME, "!2", { text: "And", mentions: [] });
  openChatRoomIds.add("!2");
  moveStrandedMessages(client);
  expect(getDraft(ME, "!2")?.text).toBe("And");
  openChatRoomIds.clear();
  moveStrandedMessages(client);
  await vi.waitFor(() => expect(getDraft(ME, "!1")?.text).toBe("And"));
});
