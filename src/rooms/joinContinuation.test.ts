/*
 * Plays a homeserver on which every joined room is already replaced by another, and checks that
 * following them stops at the last room joined.
 */
import { createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { joinContinuation } from "./joinContinuation.ts";

test("who makes a new room behind each that the user joins doesn't lead them on for ever", async () => {
  const joined: string[] = [];
  // A function, because the room it names depends on the joins so far: !1:hs before the first,
  // !2:hs after it.
  const notice = () => ({ content: { replacement_room: `!${joined.length + 1}:hs` }, sender: "@mo:hs" });
  const fetchFn: typeof fetch = async (address) => {
    const path = decodeURIComponent(new URL(String(address)).pathname);
    if (path.includes("/m.room.tombstone/")) return Response.json(notice());
    const roomId = /\/join\/(.+)$/.exec(path)?.[1];
    if (!roomId) return Response.json({});
    joined.push(roomId);
    // Ends the test with a failed expectation instead of an endless loop.
    if (joined.length > 100) throw new Error("It never ends");
    return Response.json({ room_id: roomId });
  };
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs", fetchFn });
  const room = new Room("!0:hs", client, "@me:hs");
  room.currentState.setStateEvents([
    new MatrixEvent({ type: "m.room.tombstone", state_key: "", room_id: "!0:hs", ...notice() }),
  ]);

  expect(await joinContinuation(client, room)).toBe(joined.at(-1));
  // The limit of ten passed rooms stops the chain well below this.
  expect(joined.length).toBeLessThan(20);
});
