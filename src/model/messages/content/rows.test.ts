import { createClient, type IContent, MatrixEvent, Room } from "matrix-js-sdk";
import { afterEach, expect, it } from "vitest";
import { setActiveClient } from "../../../app/client/clientState.ts";
import { DECRYPTING, isOldUndecryptable } from "./decryptionState.ts";
import { readContent } from "./readContent.ts";
import { resolveEditedContent } from "./resolveEditedContent.ts";
import { toTimelineEvent } from "./toTimelineEvent.ts";

const ROOM = "!room:a.test";
const ANN = "@ann:a.test";

function message(id: string, content: IContent, sender = ANN, ts = 1): MatrixEvent {
  return new MatrixEvent({
    event_id: id,
    room_id: ROOM,
    type: "m.room.message",
    sender,
    origin_server_ts: ts,
    content,
  });
}

function editTo(newContent: unknown, sender = ANN, ts = 2): MatrixEvent {
  const relation = { rel_type: "m.replace", event_id: "$first" };
  return message(`$${Math.random()}`, { "m.new_content": newContent, "m.relates_to": relation }, sender, ts);
}

afterEach(() => setActiveClient(undefined));

it.each([
  ["bare text", {}],
  [{ body: 42, msgtype: [], info: "x", other: 42 }, { other: 42 }],
  [{ pinned: ["$a", 1, null] }, { pinned: ["$a"] }],
  [{ "m.mentions": { user_ids: "@a", room: "yes" } }, { "m.mentions": {} }],
  [{ "m.relates_to": { key: {}, "m.in_reply_to": { event_id: 1 } } }, { "m.relates_to": { "m.in_reply_to": {} } }],
  [{ "m.new_content": { body: {}, format: "x" } }, { "m.new_content": { format: "x" } }],
  [{ filename: "invoice\u202Efdp.exe" }, { filename: "invoicefdp.exe" }],
])("reads only what is sound of %j", (content, sound) => {
  const before = structuredClone(content);
  expect(readContent(content)).toStrictEqual(sound);
  expect(content).toEqual(before);
  expect(readContent(sound)).toBe(sound);
});

it.each([
  [{ body: "New", "m.relates_to": { rel_type: "m.thread", event_id: "$elsewhere" } }, { body: "New" }],
  ["bare text", {}],
])("an edit to %j leaves a message its marks and its relation", (newContent, words) => {
  const marks = { "com.wyndlark.topic": { title: "T" }, "com.wyndlark.forwarded": { sender: ANN } };
  const kept = { ...marks, "m.relates_to": { "m.in_reply_to": { event_id: "$a" } } };
  const event = message("$first", { body: "Old", ...kept });
  event.makeReplaced(editTo(newContent));
  expect(toTimelineEvent(event, ROOM).content).toEqual({ ...words, ...kept });
});

it("an edit of an edit means nothing", () => {
  const event = message("$first", { body: "Old" });
  const edit = editTo({ body: "New" });
  event.makeReplaced(edit);
  edit.makeReplaced(editTo({ body: "Odd" }));
  expect(toTimelineEvent(event, ROOM).content).toEqual({ body: "New" });
});

it.each([
  [
    "somebody else's",
    [editTo({ body: "Forged" }, "@mal:a.test")],
    { body: "Old", isEdited: false, formattedBody: "<p>" },
  ],
  [
    "the newest, and the later of two",
    [editTo({ body: "A" }, ANN, 5), editTo({ body: "B" }, ANN, 5), editTo({ body: "C" }, ANN, 3)],
    { body: "B", isEdited: true, editedAt: 5, formattedBody: undefined },
  ],
  ["one without a text", [editTo({ body: 42 })], { body: "Old", isEdited: true }],
])("resolves edits: %s", async (_, edits, resolved) => {
  const client = createClient({ baseUrl: "http://127.0.0.1:9", userId: ANN });
  const room = new Room(ROOM, client, ANN);
  client.store.storeRoom(room);
  setActiveClient(client);
  const content = { body: "Old", formatted_body: "<p>" };
  await room.addLiveEvents([message("$first", content), ...edits], { addToState: false });
  expect(resolveEditedContent("$first", ROOM, content, ANN)).toMatchObject(resolved);
});

const DAY = 86_400_000;

it.each([
  [{ decryptionError: "x" }, DAY, false],
  [{ decryptionError: "x" }, DAY + 1, true],
  [{ decryptionError: "x", decryptionReason: "HISTORICAL_MESSAGE_NO_KEY_BACKUP" }, 0, true],
  [{ decryptionError: DECRYPTING }, 2 * DAY, false],
])("%j at the age %i is old: %s", (state, age, old) => {
  const row = { ...toTimelineEvent(message("$a", {}), ROOM), ...state };
  expect(isOldUndecryptable(row, row.timestamp + age)).toBe(old);
});
