/*
 * Checks that startThreadsRead sets its mark by the time of the events in the room rather than by
 * the device's clock alone, using a real client whose requests all succeed.
 */
import { createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { countThreadUnread } from "../../model/threads/unread/countThreadUnread.ts";
import { startThreadsRead } from "./moveThreadMarks.ts";

test("after a first look new replies count, also on a device whose clock is five minutes ahead", async () => {
  const client = createClient({
    baseUrl: "http://localhost",
    userId: "@me:hs",
    fetchFn: async () => Response.json({}),
  });
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  const room = new Room("!a:hs", client, "@me:hs");
  // The device's clock is 300000 ms ahead of this. A mark at the device's time would cover the
  // reply at serverTime + 1000; the mark at $before's time leaves it unread.
  const serverTime = Date.now() - 5 * 60_000;
  const hear = (event_id: string, origin_server_ts: number) => {
    const content = { body: "Aye", "m.relates_to": { rel_type: "m.thread", event_id: "$root" } };
    const reply = {
      type: "m.room.message",
      room_id: room.roomId,
      sender: "@bo:hs",
      event_id,
      origin_server_ts,
      content,
    };
    return room.addLiveEvents([new MatrixEvent(reply)], { addToState: false });
  };
  await hear("$before", serverTime);
  await startThreadsRead(client, room);
  expect(countThreadUnread(client, room).get("$root")).toBeUndefined();
  await hear("$after", serverTime + 1000);
  expect(countThreadUnread(client, room).get("$root")).toBe(1);
});
