/*
 * Checks where an unsent message and a draft end up when their chat goes on elsewhere. The first
 * test covers chats that were left or replaced, the second a silent twin whose draft must wait
 * while its chat is open. Both build joined or left rooms through makeClient, which also empties
 * the shared stores, and then call moveStrandedMessages. Messages change place during that call,
 * drafts only after a promise, so the drafts are waited for.
 */
import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { newOwnMessage, ownMessages } from "../../media/sending/own/ownMessages.ts";
import { openChatRoomIds } from "../../model/rooms/openChatRoomIds.ts";
import { getDraft, saveDraft } from "../../model/unsent/drafts.ts";
import { moveStrandedMessages } from "./strandedMessages.ts";

const ME = "@me:hs";
const BO = "@bo:hs";
const MO = "@mo:hs";
const MARK = { tamsel_pending_invitee: BO };
const ENCRYPTION = { "m.room.encryption": { algorithm: "m.megolm.v1.aes-sha2" } };

function makeClient() {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  const addRoom = async (roomId: string, members: string[], state: Record<string, object>) => {
    const room = new Room(roomId, client, ME);
    const event = (type: string, content: object, state_key = "") =>
      new MatrixEvent({ type, content, state_key, sender: ME, room_id: roomId, event_id: `$${type}${state_key}` });
    await room.addLiveEvents(
      [
        ...Object.entries(state).map(([type, content]) => event(type, content)),
        ...members.map((userId) => event("m.room.member", { membership: "join" }, userId)),
      ],
      { addToState: true },
    );
    // No sync runs to tell the room the user's own membership. An empty list of members thus makes
    // a chat that the user has left.
    room.updateMyMembership(members.includes(ME) ? KnownMembership.Join : KnownMembership.Leave);
    client.store.storeRoom(room);
  };
  ownMessages.clear();
  localStorage.clear();
  useSessionStore.setState({ userId: ME });
  return { client, addRoom };
}

interface Case {
  /** The user has left the old chat, or else it was replaced by the new one. */
  left?: true;
  /**
   * Who has joined the new chat. Bo has to be the one it is for: with the user and Mo it also has
   * two members, yet nothing may move.
   */
  there: string[];
  /** Nothing is known of the old chat's encryption. */
  unknown?: true;
  inClear?: true;
  moves: boolean;
}

// A chat that was left never counts as one in clear, whether its encryption is known or not, so
// what waits there needs an encrypted chat to go to.
test.each<[string, Case]>([
  ["was left, and its person is in another one", { left: true, there: [ME, BO], moves: true }],
  ["was left, and its person is in one in clear", { left: true, there: [ME, BO], inClear: true, moves: false }],
  [
    "was left, and may have been encrypted, when the other is in clear",
    { left: true, there: [ME, BO], unknown: true, inClear: true, moves: false },
  ],
  ["was replaced", { there: [ME, BO], moves: true }],
  ["was replaced, and its person has yet to be invited", { there: [ME], moves: true }],
  ["was replaced by one with somebody else as well", { there: [ME, BO, MO], moves: false }],
  ["was replaced by one with somebody else in its person's place", { there: [ME, MO], moves: false }],
  ["was replaced by one in clear", { there: [ME, BO], inClear: true, moves: false }],
])("what waits for a chat that %s", async (_, { left, there, unknown, inClear, moves }) => {
  const { client, addRoom } = makeClient();
  // A replaced chat points to its successor by the tombstone, and the successor points back by its
  // predecessor. A chat that was left has no such link: there the mark for Bo leads to the other
  // one.
  await addRoom("!old", left ? [] : [ME, BO], {
    "m.room.create": MARK,
    ...(!unknown && ENCRYPTION),
    ...(!left && { "m.room.tombstone": { replacement_room: "!new" } }),
  });
  await addRoom("!new", there, {
    "m.room.create": left ? MARK : { predecessor: { room_id: "!old" } },
    ...(!inClear && ENCRYPTION),
  });
  // Sending never ends, so the message stays among the local ones, where its new room can be read.
  vi.spyOn(client, "sendMessage").mockReturnValue(new Promise(() => {}));
  const content = { msgtype: "m.text", body: "From the tunnel" };
  ownMessages.set("m1.1", newOwnMessage("m1.1", { roomId: "!old", sender: ME, content, timestamp: 1 }));
  saveDraft(ME, "!old", { text: "And", mentions: [] });

  moveStrandedMessages(client);
  const waitsIn = moves ? "!new" : "!old";
  // The whole list is compared, so a message that was queued anew but not withdrawn from the old
  // chat would show up as a second entry.
  expect([...ownMessages.values()].map(({ row }) => [row.roomId, row.content])).toEqual([[waitsIn, content]]);
  await vi.waitFor(() => expect(getDraft(ME, waitsIn)?.text).toBe("And"));
});

test("what is half written in a chat that another stands for goes on there, once its user is elsewhere", async () => {
  const { client, addRoom } = makeClient();
  client.store.storeAccountDataEvents([new MatrixEvent({ type: "m.direct", content: { [BO]: ["!1", "!2"] } })]);
  // Both are encrypted, without words and with Bo inside, so their ranks are "010!1" and "010!2":
  // the first stands for the second.
  for (const roomId of ["!1", "!2"]) await addRoom(roomId, [ME, BO], { "m.room.create": MARK, ...ENCRYPTION });
  saveDraft(ME, "!2", { text: "And", mentions: [] });
  // An open chat keeps its draft, as long as the user is still in it and it wasn't replaced. Once
  // the ID is gone, the same call moves the draft.
  openChatRoomIds.add("!2");
  moveStrandedMessages(client);
  expect(getDraft(ME, "!2")?.text).toBe("And");
  openChatRoomIds.clear();
  moveStrandedMessages(client);
  await vi.waitFor(() => expect(getDraft(ME, "!1")?.text).toBe("And"));
});
