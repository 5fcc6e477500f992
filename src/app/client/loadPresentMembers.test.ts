/*
 * Runs the library's own lazy loading of members against a fake server, to show that the wrapped
 * call no longer asks for a past moment.
 */
import { createClient, EventType, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { loadPresentMembers } from "./loadPresentMembers.ts";

test("a room's members are those of now, not of the last sync of the page before", async () => {
  const join = { type: EventType.RoomMember, room_id: "!a", event_id: "$join", sender: "@bo:hs", state_key: "@bo:hs" };
  const came = { ...join, origin_server_ts: 1, content: { membership: "join", displayname: "Bob" } };
  // Bob is missing from any answer about an earlier point in time.
  const fetchFn = async (url: unknown) =>
    Response.json({ chunk: new URL(String(url)).searchParams.has("at") ? [] : [came] });
  const client = createClient({ baseUrl: "https://hs", userId: "@me:hs", fetchFn });
  loadPresentMembers(client);
  // With a sync token in the store, the library would ask for the members at that point.
  client.store.setSyncToken("before");
  const room = new Room("!a", client, "@me:hs", { lazyLoadMembers: true });
  await room.loadMembersIfNeeded();
  expect(room.getMember("@bo:hs")?.name).toBe("Bob");
});
