import { EventType, type MatrixClient } from "matrix-js-sdk";
import { CallErrorCode, CallState } from "matrix-js-sdk/lib/webrtc/call.js";
import { readKeptData, writeKeptData } from "../../../app/storage/keptUserData.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { CALL_RING_LIFETIME_MS } from "../../../model/calls/callEvents.ts";
import { type ActiveCall, isCallUnderWay, useCallStore } from "../callStore.ts";
import { announceEnd } from "./callMarkers.ts";

/*
 * A page that is closed or loads anew takes its call with it, and has no time left to say so. The next page does, in
 * case the other side still rings or waits for the connection to return.
 */
const KIND = "callLeftBehind";

export function noteCallLeftBehind(client: MatrixClient): void {
  // The listener outlives the client, and must not keep it in memory.
  const userId = client.getUserId();
  window.addEventListener("pagehide", () => {
    const { activeCall } = useCallStore.getState();
    if (!activeCall || !isKnownToOthers(activeCall)) return;
    const { call, roomId, direction, startTime } = activeCall;
    const left = { roomId, callId: call.callId, placed: direction === "outgoing", answered: startTime !== undefined };
    writeKeptData(KIND, userId, { ...left, at: Date.now() });
  });
}

const isKnownToOthers = (activeCall: ActiveCall): boolean =>
  isCallUnderWay(activeCall) && ![CallState.Fledgling, CallState.Ringing].includes(activeCall.call.state);

export function endCallLeftBehind(client: MatrixClient): void {
  const left = readKeptData(KIND, client.getUserId());
  if (!isRecord(left)) return;
  writeKeptData(KIND, client.getUserId(), null);
  const { roomId, callId, placed, answered, at } = left;
  const isAwaited = typeof at === "number" && Date.now() - at < CALL_RING_LIFETIME_MS;
  if (typeof roomId !== "string" || typeof callId !== "string" || !isAwaited) return;
  const hangup = {
    call_id: callId,
    party_id: client.getDeviceId() ?? "",
    version: "1",
    reason: CallErrorCode.UserHangup,
  };
  void client.sendEvent(roomId, EventType.CallHangup, hangup);
  if (placed) void announceEnd(client, roomId, { call_id: callId, answered: answered === true });
}
