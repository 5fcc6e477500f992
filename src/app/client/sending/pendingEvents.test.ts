/*
 * Stages a watched send whose first attempt breaks off just as its client is silenced, then takes
 * the line away for a minute of fake time before a second promise gives an event ID. Room and
 * pending event are the library's own objects, so the statuses pass through its real bookkeeping.
 */
import { onlineManager } from "@tanstack/react-query";
import { createClient, EventStatus, MatrixEvent, PendingEventOrdering, Room } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { loadSessionSteps, type SessionSteps, setSessionSteps } from "../../session/sessionSteps.ts";
import { setActiveClient } from "../clientState.ts";
import { silenceClient } from "../dropClient.ts";
import { sendOrCancel } from "./pendingEvents.ts";

test("what the next client is about to send isn't called failed when the line breaks", async () => {
  setSessionSteps(async () => ({ beforeHandOver: [] }) as unknown as SessionSteps);
  await loadSessionSteps();
  const [me, roomId] = ["@me:x", "!room:x"];
  const client = createClient({ baseUrl: "https://x", userId: me });
  const room = new Room(roomId, client, me, { pendingEventOrdering: PendingEventOrdering.Detached });
  client.store.storeRoom(room);
  setActiveClient(client);

  const next = Promise.withResolvers<{ event_id: string }>();
  // Only the first call runs the implementation below; a later one would get next.promise, open
  // until the test resolves it.
  const start = vi
    .fn(() => next.promise)
    .mockImplementationOnce(async (txnId?: string) => {
      const event = new MatrixEvent({ type: "m.room.message", room_id: roomId, sender: me, event_id: `~${txnId}` });
      // addPendingEvent throws for an event that is neither SENDING nor NOT_SENT, so the status
      // comes first.
      event.setStatus(EventStatus.SENDING);
      room.addPendingEvent(event, txnId ?? "");
      silenceClient();
      // startOrResend would resend a NOT_SENT event that has no error; with one it throws.
      event.error = new Error("The encryption has ended") as never;
      room.updatePendingEvent(event, EventStatus.NOT_SENT);
      throw event.error;
    });
  vi.useFakeTimers();
  const outcome = vi.fn();
  // Both outcomes land in the same mock, and a rejection while the timers run is already handled.
  const sending = sendOrCancel(client, roomId, start, { watched: true }).then(outcome, outcome);
  onlineManager.setOnline(false);
  await vi.advanceTimersByTimeAsync(60_000);
  next.resolve({ event_id: "$sent" });
  await sending;
  expect(outcome).toHaveBeenCalledWith("$sent");
});
