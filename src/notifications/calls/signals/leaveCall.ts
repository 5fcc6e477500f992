import { EventType, type MatrixCall } from "matrix-js-sdk";
import { CallDirection, CallErrorCode, CallEvent, CallState } from "matrix-js-sdk/lib/webrtc/call.js";
import { getClient } from "../../../app/client/clientState.ts";

/** Incoming calls whose answer is on its way. Until then a caller listens to refusals only. */
const answeredCalls = new WeakSet<MatrixCall>();

export function noteAnswer(call: MatrixCall): void {
  call.on(CallEvent.SendVoipEvent, ({ eventType }) => {
    if (eventType === EventType.CallAnswer) answeredCalls.add(call);
  });
}

/** Ends a call for the other side too, in the way that its moment asks for. */
export function leaveCall(call: MatrixCall): void {
  switch (call.state) {
    case CallState.Fledgling:
    case CallState.Ended:
      // Nobody knows of it yet, or no longer.
      return;
    case CallState.Ringing:
      call.reject();
      return;
    default:
      call.hangup(CallErrorCode.UserHangup, false);
      if (call.direction === CallDirection.Inbound && !answeredCalls.has(call)) {
        refuseCall(call, CallErrorCode.UserHangup);
      }
  }
}

/** The SDK refuses without a reason. It takes note of this refusal when the server hands it back. */
export function refuseCall(call: MatrixCall, reason: CallErrorCode): void {
  const content = { call_id: call.callId, party_id: call.ourPartyId, version: "1", reason };
  void getClient()?.sendEvent(call.roomId, EventType.CallReject, content);
}
