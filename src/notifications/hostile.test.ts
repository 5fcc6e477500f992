/*
 * Runs message contents of odd shapes through the unread count, the skip check, the alert's text
 * and the fields of an own send, and fails if one of them throws. The contents are built once from
 * a table of values and keys. Each is then wrapped as a reply in a thread whose root the user
 * wrote, and added to a room made just for it. The whole table runs twice, with clear events and
 * with events that look decrypted.
 */
import { createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { countThreadUnread } from "../model/threads/unread/countThreadUnread.ts";
import { alertSkipReason } from "./alerts/alertSkipReason.ts";
import { alertFieldsOf } from "./alerts/markAlerts.ts";
import { composeAlert } from "./local/composeAlert.ts";

const ME = "@me:x";
/**
 * The last one can't be turned into a string or a number: its `toString` and `valueOf` aren't
 * functions, so a template or a `+` throws.
 */
const VALUES = [42, null, true, "text", [], [[]], { toString: 1, valueOf: 1 }];
const KEYS = [
  ..."msgtype body formatted_body m.mentions m.new_content wyndlark_alert wyndlark_quiet wyndlark_thread_for".split(
    " ",
  ),
  ...["topic", "topic_update", "goal.status", "request"].map((key) => `com.wyndlark.${key}`),
];
const inThread = { "m.relates_to": { rel_type: "m.thread", event_id: "$root" } };

/** Contents of every wrong type, and those with one field or all fields of it. */
const CONTENTS: unknown[] = VALUES.flatMap((value) => [
  value,
  Object.fromEntries(KEYS.map((key) => [key, value])),
  ...KEYS.map((key) => ({ msgtype: "m.text", body: "@room", [key]: value })),
  { body: "@room", "m.mentions": { user_ids: value, room: value } },
  { body: "@room", "com.wyndlark.topic_update": { status: value, owner: value, needs: value, title: value } },
]);

/** A reply in a thread: in clear as far as the server would take it, or as it was encrypted. */
function replyWith(content: unknown, encrypted: boolean): MatrixEvent {
  const isSound = typeof content === "object" && content !== null && !Array.isArray(content);
  // A content such as `42` or `[]` spreads to nothing here, which leaves the bare relation. The
  // relation comes last, so that the event stays a reply in the thread.
  const wire = { ...(isSound && content), ...inThread };
  const head = { event_id: "$reply", room_id: "!a:x", sender: "@mal:x", origin_server_ts: Date.now() };
  const event = new MatrixEvent({ ...head, type: encrypted ? "m.room.encrypted" : "m.room.message", content: wire });
  // Sets the decrypted form by hand, without keys. The raw `content` gets in this way, even a bare
  // `42`, while the relation stays on the outer event only.
  if (encrypted) Object.assign(event, { clearEvent: { type: "m.room.message", content } });
  return event;
}

test.each([false, true])("no message breaks counts, alerts or own sends (encrypted: %s)", async (encrypted) => {
  for (const content of CONTENTS) {
    // The event ids are the same in each round, so a shared room could take a later reply for one
    // it already has.
    const client = createClient({ baseUrl: "http://localhost", userId: ME });
    const room = new Room("!a:x", client, ME);
    room.currentState.setJoinedMemberCount(3);
    room.loadMembersIfNeeded = async () => false;
    room.addAccountData([new MatrixEvent({ type: "com.wyndlark.threads_read", content: { since: 1 } })]);
    client.getSyncState = () => "SYNCING" as never;
    const root = {
      event_id: "$root",
      room_id: "!a:x",
      type: "m.room.message",
      sender: ME,
      content: { body: "root" },
    };
    const reply = replyWith(content, encrypted);
    await room.addLiveEvents([new MatrixEvent(root), reply], { addToState: false });

    countThreadUnread(client, room);
    alertSkipReason(client, room, reply, ME);
    // The room has no name, so its id is the title. A content taken for a request to the user
    // would fail here, since a card brings a title of its own.
    expect(composeAlert(client, room, reply, ME)).toMatchObject({ title: "!a:x", body: expect.any(String) });
    expect(await alertFieldsOf(client, room, { body: "reply", ...inThread })).toEqual({ wyndlark_thread_for: "-" });
  }
});
