/*
 * Plays one request for signing keys through the whole hand-back, with a client that has no server
 * and a clock moved by hand. Reply and request stand in the room before the watch starts, so the
 * first look finds both without asking for history.
 */
import { createClient, MatrixEvent, PendingEventOrdering, Room } from "matrix-js-sdk";
import { afterEach, expect, test, vi } from "vitest";
import { startKeyHandBack } from "./startKeyHandBack.ts";

const AGENT = "@scout:x";
const SIGNING = "com.wyndlark.agent_signing_keys";

afterEach(() => vi.useRealTimers());

test("keys that the line held up are handed back half a minute later, and once", async () => {
  // Before the watch starts, or its interval would run on the real clock.
  vi.useFakeTimers();
  const client = createClient({ baseUrl: "https://x", userId: "@me:x", fetchFn: async () => Response.json({}) });
  const room = new Room("!chat:x", client, "@me:x", { pendingEventOrdering: PendingEventOrdering.Detached });
  client.store.storeRoom(room);
  const event = (type: string, content: object, sender = AGENT, state_key?: string) =>
    new MatrixEvent({
      event_id: `$${type}`,
      type,
      room_id: room.roomId,
      sender,
      state_key,
      content,
      origin_server_ts: Date.now(),
    });
  // Without the encryption event the request would count as done, and nothing would be sent.
  room.currentState.setStateEvents([
    event("m.room.member", { membership: "join" }, "@me:x", "@me:x"),
    event("m.room.encryption", { algorithm: "m.megolm.v1.aes-sha2" }, AGENT, ""),
  ]);
  room.updateMyMembership("join");
  await room.addLiveEvents([event(SIGNING, { bundle: { master: "m" } }), event(`${SIGNING}_request`, {})], {
    addToState: false,
  });
  const send = vi.spyOn(client, "sendEvent").mockRejectedValueOnce(new Error("Offline"));
  send.mockResolvedValue({ event_id: "$answer" });

  const stop = startKeyHandBack(client, new Set([AGENT]));
  // The first sending fails at once, and the next look comes after 30 seconds, so at 29 there is
  // still one call.
  await vi.advanceTimersByTimeAsync(29_000);
  expect(send).toHaveBeenCalledTimes(1);
  // Now at 119 seconds, past the looks at 30, 60 and 90. The first of them sends with success and
  // the request isn't kept for the others, which leaves two calls.
  await vi.advanceTimersByTimeAsync(90_000);
  stop();
  expect(send).toHaveBeenCalledTimes(2);
  expect(send).toHaveBeenLastCalledWith(room.roomId, SIGNING, { bundle: { master: "m" } }, expect.any(String));
});
