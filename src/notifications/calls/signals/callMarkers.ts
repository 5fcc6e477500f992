import { type MatrixCall, type MatrixClient, Method } from "matrix-js-sdk";
import { CallEvent, CallState } from "matrix-js-sdk/lib/webrtc/call.js";
import { repeatPassing } from "../../../app/waiting/repeatPassing.ts";
import { CALL_END_EVENT_TYPE, CALL_RING_EVENT_TYPE, CALL_RING_LIFETIME_MS } from "../../../model/calls/callEvents.ts";
import { ringingCallRooms } from "./ringingRooms.ts";

interface CallRingMarker {
  call_id: string;
  video: boolean;
  lifetime: number;
}

interface CallEndMarker {
  call_id: string;
  /** Whether the two were ever connected. */
  answered: boolean;
}

/** What a call sends after its end still belongs to it. */
const LAST_EVENTS_MS = 3000;

/** Makes the other side's phones ring for a call that has just been placed, and stop with it. */
export function announceCall(client: MatrixClient, call: MatrixCall, video: boolean): void {
  const { roomId, callId } = call;
  let answered = false;
  const stopRinging = () => {
    // By now another call may ring there.
    if (ringingCallRooms.get(roomId) === callId) ringingCallRooms.delete(roomId);
  };

  ringingCallRooms.set(roomId, callId);
  call.on(CallEvent.State, (state) => {
    if (state === CallState.Connected) {
      answered = true;
      stopRinging();
    } else if (state === CallState.Ended) {
      setTimeout(stopRinging, LAST_EVENTS_MS);
      void announceEnd(client, roomId, { call_id: callId, answered });
    }
  });
  const lifetime = CALL_RING_LIFETIME_MS;
  void sendCallMarker(client, roomId, CALL_RING_EVENT_TYPE, { call_id: callId, video, lifetime }, () => false);
}

/** The phones ring until they hear of it, or for as long as the first mark said. */
export function announceEnd(client: MatrixClient, roomId: string, end: CallEndMarker): Promise<void> {
  const giveUpAt = Date.now() + CALL_RING_LIFETIME_MS;
  return sendCallMarker(client, roomId, CALL_END_EVENT_TYPE, end, () => Date.now() < giveUpAt);
}

/** Where events are readable, the server can tell a call by itself. A call goes on without its markers. */
async function sendCallMarker(
  client: MatrixClient,
  roomId: string,
  eventType: string,
  content: CallRingMarker | CallEndMarker,
  isAwaited: () => boolean,
): Promise<void> {
  if (!client.getRoom(roomId)?.hasEncryptionStateEvent()) return;
  const path = `/rooms/${encodeURIComponent(roomId)}/send/${eventType}/${encodeURIComponent(client.makeTxnId())}`;
  try {
    await repeatPassing(() => client.http.authedRequest(Method.Put, path, undefined, { ...content }), isAwaited);
  } catch (error) {
    console.error("[CallManager] Call marker not sent:", error);
  }
}
