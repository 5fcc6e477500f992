/*
 * Checks that setRoomFlag makes a pin, and its removal, visible to getRoomFlags as soon as its
 * promise settles, using a real client and room with the network replaced.
 */
import { createClient, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { getRoomFlags } from "./roomFlags.ts";
import { setRoomFlag } from "./setRoomFlag.ts";

test("a pin that the server has taken holds before its echo comes, whatever else redraws the row", async () => {
  const client = createClient({
    baseUrl: "http://localhost",
    userId: "@me:hs",
    // Every request succeeds, but no sync runs, so no echo can bring the change.
    fetchFn: async () => Response.json({}),
  });
  const room = new Room("!a", client, "@me:hs");
  client.store.storeRoom(room);
  client.pushRules = { global: {} };
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  for (const isPinned of [true, false]) {
    await setRoomFlag(client, "!a", "pinned", isPinned);
    expect(getRoomFlags(client, room)).toMatchObject({ isPinned });
  }
});
