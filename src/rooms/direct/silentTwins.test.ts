/*
 * Builds two chats between the user and Bo and checks which of them show and which one leads. Each
 * case describes how the two differ; the rooms are filled from it and stored in the client, where
 * isSilentTwin and leadingTwinOf find them by way of m.direct. Neither chat is encrypted, so
 * words, Bo's presence and at last the room ID decide.
 */
import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { isSilentTwin, leadingTwinOf } from "./silentTwins.ts";

const ME = "@me:hs";
const BO = "@bo:hs";
const MO = "@mo:hs";

interface Chat {
  words?: true;
  bo?: "leave";
  /** A third person is in it. */
  mo?: true;
}

// With no words in either, the ranks are "110!1" and "110!2", so the second is hidden. Words in
// the second make its rank "100!2", and it wins. A group is no twin at all, so there each chat
// leads itself.
test.each<[string, first: Chat, second: Chat, shown: string[], leading?: string[]]>([
  ["neither has words", {}, {}, ["!1"]],
  ["only the second has words", {}, { words: true }, ["!2"]],
  ["both have words", { words: true }, { words: true }, ["!1", "!2"]],
  ["the other has left the first", { bo: "leave" }, {}, ["!2"]],
  ["the first has become a group", { mo: true }, { words: true }, ["!1", "!2"], ["!1", "!2"]],
])("of two chats with somebody, when %s, these show", async (_, first, second, shown, leading = shown.slice(0, 1)) => {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  // Listed in reverse, so that the order of the list can't pass for the order of rank.
  client.store.storeAccountDataEvents([new MatrixEvent({ type: "m.direct", content: { [BO]: ["!2", "!1"] } })]);
  const chats = { "!1": first, "!2": second };
  for (const [roomId, { words, bo = "join", mo }] of Object.entries(chats)) {
    const room = new Room(roomId, client, ME);
    // Without a state key the event is an ordinary message, and that is what ends a room's
    // silence.
    const event = (type: string, content: object, state_key?: string, sender = ME) =>
      new MatrixEvent({ type, content, state_key, sender, room_id: roomId, event_id: `$${type}${state_key}` });
    await room.addLiveEvents(
      [
        event("m.room.create", { tamsel_pending_invitee: BO }, ""),
        event("m.room.member", { membership: "join" }, ME),
        event("m.room.member", { membership: bo }, BO, BO),
        ...(mo ? [event("m.room.member", { membership: "join" }, MO, MO)] : []),
        ...(words ? [event("m.room.message", { body: "Hi" })] : []),
      ],
      { addToState: true },
    );
    room.updateMyMembership(KnownMembership.Join);
    client.store.storeRoom(room);
  }
  const rooms = client.getRooms().filter((room) => !isSilentTwin(client, room));
  expect(rooms.map(({ roomId }) => roomId).toSorted()).toEqual(shown);
  // One ID in the set means that every chat shown leads to the same one, even where both have
  // words.
  expect(new Set(rooms.map((room) => leadingTwinOf(client, room).roomId))).toEqual(new Set(leading));
});
