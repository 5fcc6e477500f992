/*
 * Builds small sets of rooms, one set for each row of a table keyed by room ID, and asks where the
 * chat in "!a" goes on. Each case stores its rooms in a client of its own, then follows "!a"
 * forwards and "!b" backwards. All rooms have to be stored before the first question, since the
 * answers look up the other rooms through the client.
 */
import { createClient, KnownMembership, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { continuationOf, isDeadEnd, predecessorOf } from "./deadEnd.ts";

const ME = "@me:hs";

interface Given {
  /** What the notice says that the room was replaced. */
  notice?: object;
  /** The room that this one says to replace. */
  after?: string;
  joined?: boolean;
  type?: string;
}

/**
 * Takes any value, so that a case can also name something that isn't a room ID, such as a list.
 */
const to = (roomId: unknown) => ({ replacement_room: roomId });

test.each<[string, Record<string, Given>, { dead: boolean; goesOnIn?: string; leadsBack?: boolean }]>([
  ["nothing said", { "!a": {} }, { dead: false }],
  ["a space", { "!a": { type: "m.space" } }, { dead: true }],
  ["a notice that names no room, or was deleted", { "!a": { notice: {} } }, { dead: false }],
  ["a notice that names something else", { "!a": { notice: to(["!b"]) } }, { dead: false }],
  ["a notice that names its own room", { "!a": { notice: to("!a") } }, { dead: false }],
  [
    "a new room that the user isn't in",
    { "!a": { notice: to("!b") }, "!b": { after: "!a", joined: false } },
    { dead: true },
  ],
  [
    "a new room that the user is in",
    { "!a": { notice: to("!b") }, "!b": { after: "!a" } },
    { dead: true, goesOnIn: "!b", leadsBack: true },
  ],
  ["a room that knows nothing of it", { "!a": { notice: to("!b") }, "!b": { after: "!other" } }, { dead: true }],
  [
    "a space in its place",
    { "!a": { notice: to("!b") }, "!b": { after: "!a", type: "m.space" } },
    { dead: true, leadsBack: true },
  ],
  ["a room that only claims to replace it", { "!a": {}, "!b": { after: "!a" } }, { dead: false }],
  [
    "a chain",
    { "!a": { notice: to("!b") }, "!b": { after: "!a", notice: to("!c") }, "!c": { after: "!b" } },
    { dead: true, goesOnIn: "!c", leadsBack: true },
  ],
  [
    "a ring",
    { "!a": { notice: to("!b"), after: "!b" }, "!b": { notice: to("!a"), after: "!a" } },
    { dead: true, leadsBack: true },
  ],
])("where a chat goes on: %s", async (_, given, { dead, goesOnIn, leadsBack = false }) => {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  for (const [roomId, { notice, after, joined = true, type }] of Object.entries(given)) {
    const room = new Room(roomId, client, ME);
    const state = (type: string, content: object) =>
      new MatrixEvent({ type, content, state_key: "", sender: ME, room_id: roomId, event_id: `$${type}` });
    const create = state("m.room.create", { type, ...(after && { predecessor: { room_id: after } }) });
    await room.addLiveEvents([create, ...(notice ? [state("m.room.tombstone", notice)] : [])], { addToState: true });
    // False means invited, not absent: the room is in the store, yet it doesn't count as one that
    // the user has moved to.
    room.updateMyMembership(joined ? KnownMembership.Join : KnownMembership.Invite);
    client.store.storeRoom(room);
  }
  const room = client.getRoom("!a");
  const other = client.getRoom("!b");
  expect(room && isDeadEnd(room)).toBe(dead);
  expect(room && continuationOf(room)?.roomId).toBe(goesOnIn);
  expect(Boolean(other && joinedTo(other))).toBe(leadsBack);
});

/**
 * `predecessorOf` looks only at the user's membership in the older room, so their place in the
 * newer one is checked here. For a user who is in "!a" but only invited to "!b", it would still
 * return "!a", and `leadsBack` would come out true.
 */
const joinedTo = (room: Room) => room.getMyMembership() === KnownMembership.Join && predecessorOf(room);
