/*
 * Maps a raw message with a bundled edit through `toClearEvent` and checks whose words it then
 * reads by.
 */
import { createClient } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { toClearEvent } from "./fetchedEvents.ts";

const client = createClient({ baseUrl: "https://hs", userId: "@me:hs" });

test.each([
  ["an edit that came along", { "m.new_content": { msgtype: "m.text", body: "Tomorrow" } }, "Tomorrow"],
  ["one that was deleted a moment ago", {}, "Today"],
])("a message reads by %s", async (_, content, expected) => {
  const common = { type: "m.room.message", sender: "@bo:hs", origin_server_ts: 1 };
  const edit = { ...common, event_id: "$edit", room_id: "!a", content };
  // Both rows bundle the edit the same way; only its content differs. With `{}`,
  // `withoutDeletedEdit` drops it, so the body stays "Today".
  const unsigned = { "m.relations": { "m.replace": edit } };
  const words = { msgtype: "m.text", body: "Today" };
  const event = await toClearEvent(client, "!a", { ...common, event_id: "$message", content: words, unsigned });
  expect(event.getContent().body).toBe(expected);
});
