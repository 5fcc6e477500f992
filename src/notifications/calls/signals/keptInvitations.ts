import { EventType, type MatrixCall, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { CALL_RING_LIFETIME_MS } from "../../../model/calls/callEvents.ts";

/**
 * The SDK only learns of calls from what comes in while it runs. After a reload, or in a tab that takes over, the
 * invitation of a call that still rings may be among the kept events; this hands the latest of them over with the next
 * sync.
 */
export function remindOfCalls(client: MatrixClient): void {
  for (const room of client.getRooms()) {
    const events = room.getLiveTimeline().getEvents();
    client.callEventHandler?.callEventBuffer.push(...events.slice(events.findLastIndex(isOld) + 1));
  }
}

const isOld = (event: MatrixEvent): boolean => Date.now() - event.getTs() > CALL_RING_LIFETIME_MS;

/** The SDK rings for an invitation even if the refusal has come in with it. */
export function isRefused(client: MatrixClient, { roomId, callId }: MatrixCall): boolean {
  const events = client.getRoom(roomId)?.getLiveTimeline().getEvents() ?? [];
  return events.some((event) => event.getType() === EventType.CallReject && event.getContent().call_id === callId);
}
