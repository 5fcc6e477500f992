/*
 * Gives hand-made sync answers to the two functions that edit them in place, then looks at what is
 * left in the same objects. The first test needs a client whose store already holds the room and
 * its member state, since that is what the answer is compared with; the second works on the answer
 * alone.
 */
import { createClient, EventType, type IStateEvent, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { dropReplacedMembers, nameRoomOfEdits } from "./readSyncAnswers.ts";

const member = (eventId: string, displayname: string, replaces?: string) => ({
  type: EventType.RoomMember,
  room_id: "!a",
  event_id: eventId,
  state_key: "@bo:hs",
  sender: "@bo:hs",
  origin_server_ts: 1,
  content: { membership: "join", displayname },
  unsigned: { replaces_state: replaces },
});

test("what a member was before their last change isn't taken for news", () => {
  const client = createClient({ baseUrl: "https://hs", userId: "@me:hs" });
  const room = new Room("!a", client, "@me:hs");
  client.store.storeRoom(room);
  room.currentState.setStateEvents([new MatrixEvent(member("$now", "Bob Baker", "$before"))]);
  // The known $now names $before as what it replaced, so $before goes; $next has another ID and
  // stays.
  const events: IStateEvent[] = [member("$before", "bo"), member("$next", "Bob Butcher", "$now")];
  const joined = { state: { events } };
  dropReplacedMembers(client, { "!a": joined } as never);
  expect(joined.state.events.map(({ event_id }) => event_id)).toEqual(["$next"]);
});

test("an edit that came inside of its message knows its room", () => {
  const message = { event_id: "$1", unsigned: { "m.relations": { "m.replace": { event_id: "$2" } } } };
  // $3 has no unsigned part and !b no timeline: both have to be passed over without an error.
  nameRoomOfEdits({ "!a": { timeline: { events: [message, { event_id: "$3" }] } }, "!b": {} } as never);
  expect(message.unsigned["m.relations"]["m.replace"]).toEqual({ event_id: "$2", room_id: "!a" });
});
