/*
 * Sends a message through a real client whose HTTP call is replaced by a recorder, and compares
 * the recorded body with the alert fields expected beside the ciphertext. The step under test
 * finds the readable event by its transaction ID, so the pending event and the request path must
 * carry the same one. The last test checks the choice of a thread's followers directly.
 */
import { createClient, EventStatus, MatrixEvent, Room, RoomMember } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { installOutgoingSteps } from "../../app/client/outgoingSteps.ts";
import { threadFollowers } from "../threads/threadFollowers.ts";
import { markAlerts } from "./markAlerts.ts";

const ME = "@me:hs";
const NOW = Date.now();
const HOUR = 3_600_000;

/** What of an outgoing message reaches the server beside its ciphertext. */
async function fieldsOf(content: object, members = ["@ann:hs", "@bo:hs"], count = members.length + 1) {
  const client = createClient({ baseUrl: "http://localhost", userId: ME });
  // The step reads the room's pending events, which the SDK refuses to list under chronological
  // ordering.
  const room = new Room("!a:hs", client, ME, { pendingEventOrdering: "detached" as never });
  client.store.storeRoom(room);
  for (const userId of [ME, ...members]) {
    const member = new RoomMember(room.roomId, userId);
    member.membership = "join";
    room.currentState.members[userId] = member;
  }
  // Set apart from the listed members, so that a room can count 201 while holding three.
  room.currentState.setJoinedMemberCount(count);
  room.loadMembersIfNeeded = async () => false;
  const event = new MatrixEvent({ event_id: "~1", type: "m.room.message", room_id: room.roomId, sender: ME, content });
  event.setTxnId("m1.1");
  event.status = EventStatus.SENDING;
  room.addPendingEvent(event, "m1.1");
  let sent: unknown;
  // Replaced before the steps are installed, so that it receives the body as they leave it. The
  // fourth argument is that body.
  client.http.authedRequest = (async (...args: unknown[]) => void (sent = args[3])) as never;
  installOutgoingSteps(client, { events: [], requests: [markAlerts] });
  await client.http.authedRequest("PUT" as never, "/rooms/!a%3Ahs/send/m.room.encrypted/m1.1", {}, { ciphertext: "x" });
  return sent;
}

const isMember = (userId: string) => userId !== "@gone:hs";
const inThread = { "m.relates_to": { rel_type: "m.thread", event_id: "$root" } };

test.each<[object, object, members?: string[], count?: number]>([
  [{ body: "Hello" }, {}],
  [{ body: "@bo and @me" }, { wyndlark_alert: "@bo:hs" }],
  [{ body: "all", "m.mentions": { room: true } }, { wyndlark_alert: "@ann:hs @bo:hs" }],
  [{ body: "@room" }, {}],
  [{ body: "* @bo", "m.relates_to": { rel_type: "m.replace", event_id: "$a" } }, {}],
  [{ body: "@bo", "com.wyndlark.request": { asks: ["@ann:hs", 7] } }, { wyndlark_alert: "@ann:hs" }, undefined, 201],
  [{ body: "moved on", "com.wyndlark.topic_update": { status: "done" } }, { wyndlark_quiet: "1" }],
  [{ body: "reply", ...inThread }, { wyndlark_thread_for: "-" }],
  [{ body: "reply", ...inThread }, {}, ["@ann:hs"]],
])("%j goes out with %j", async (content, fields, members, count) => {
  expect(await fieldsOf(content, members, count)).toEqual({ ciphertext: "x", ...fields });
});

test("a thread's followers are its author, its topic's owner and who answered in the last 12 hours", () => {
  // The limit is inclusive: a reply exactly 12 hours old counts, one a millisecond older doesn't.
  // Somebody who has left and the sender are dropped however recent their replies.
  const replies = [
    { sender: "@cy:hs", ts: NOW - 12 * HOUR },
    { sender: "@late:hs", ts: NOW - 12 * HOUR - 1 },
    { sender: "@gone:hs", ts: NOW },
    { sender: ME, ts: NOW },
  ];
  const facts = { rootSender: "@ann:hs", owner: "@bo:hs", replies, sender: ME, now: NOW, isMember };
  expect(threadFollowers(facts)).toEqual(["@ann:hs", "@bo:hs", "@cy:hs"]);
  // Sixty recent repliers, with the author and the owner, are more than the list takes: it ends at
  // 50.
  const many = Array.from({ length: 60 }, (_, index) => ({ sender: `@${index}:hs`, ts: NOW }));
  expect(threadFollowers({ ...facts, replies: many })).toHaveLength(50);
});
