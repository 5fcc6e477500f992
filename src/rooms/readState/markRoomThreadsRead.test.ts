/*
 * Runs markRoomThreadsRead with a real client and room over a fake fetch, which refuses to list
 * the thread's replies and records each receipt sent. The refusal forces the choice of reply onto
 * those the room already holds. Any other request gets an empty success, so the result can be
 * true.
 */
import { createClient, MatrixEvent, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { noteServerCounts } from "../../app/client/roomStore/serverCounts.ts";
import { markRoomThreadsRead } from "./markRoomThreadsRead.ts";

test("replies are marked as read in a thread whose beginning the user may not see", async () => {
  const receipts: unknown[] = [];
  const fetchFn: typeof fetch = async (address, request) => {
    const { pathname } = new URL(String(address));
    if (pathname.includes("/relations/")) return Response.json({ errcode: "M_FORBIDDEN" }, { status: 403 });
    if (pathname.includes("/receipt/")) {
      receipts.push([decodeURIComponent(pathname.split("/").at(-1) ?? ""), await new Response(request?.body).json()]);
    }
    return Response.json({});
  };
  const client = createClient({ baseUrl: "http://localhost", userId: "@me:hs", fetchFn });
  vi.spyOn(client, "isInitialSyncComplete").mockReturnValue(true);
  const room = new Room("!a:hs", client, "@me:hs");
  const reply = (event_id: string, origin_server_ts: number) =>
    new MatrixEvent({
      type: "m.room.message",
      room_id: room.roomId,
      sender: "@bo:hs",
      event_id,
      origin_server_ts,
      content: { body: "Aye", "m.relates_to": { rel_type: "m.thread", event_id: "$root" } },
    });
  await room.addLiveEvents([reply("$1", 1), reply("$2", 2), reply("$3", 3)], { addToState: false });
  // The call names no active threads, so this count is what brings $root in.
  const unread = { unread_notifications: {}, unread_thread_notifications: { $root: { notification_count: 3 } } };
  noteServerCounts({ [room.roomId]: unread } as never);

  // Of the replies at times 1, 2 and 3, the limit of 2 leaves $1 and $2, and the newer one gets
  // the receipt.
  expect(await markRoomThreadsRead(client, room, 2)).toBe(true);
  expect(receipts).toEqual([["$2", { thread_id: "$root" }]]);
});
