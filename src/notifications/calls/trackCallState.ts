import type { MatrixCall } from "matrix-js-sdk";
import { CallEvent, CallState as SdkCallState } from "matrix-js-sdk/lib/webrtc/call.js";
import { cutText } from "../../app/values/cutText.ts";
import { CALL_FAILURE_REASONS } from "../../model/calls/summarizeCallEvent.ts";
import { stopTracks } from "./callMedia.ts";
import { type CallState, isActiveCall, useCallStore } from "./callStore.ts";
import { callErrorText, hangupText } from "./callTexts.ts";
import { leaveCall } from "./signals/leaveCall.ts";

const CALL_END_CLEAR_MS = 2500;
const REASON_MAX_CHARS = 40;

const STATES: Partial<Record<SdkCallState, CallState>> = {
  [SdkCallState.Ringing]: "ringing",
  [SdkCallState.InviteSent]: "dialing",
  [SdkCallState.Connecting]: "connecting",
  [SdkCallState.CreateAnswer]: "connecting",
  [SdkCallState.CreateOffer]: "connecting",
  [SdkCallState.WaitLocalMedia]: "connecting",
  [SdkCallState.Connected]: "connected",
};

/** Keeps the store in step with one call, for as long as it is the store's. */
export function trackCallState(call: MatrixCall): void {
  let connected = false;
  call.on(CallEvent.State, (state) => {
    console.info("[CallManager] Call state changed:", state);
    connected ||= state === SdkCallState.Connected;
    // Not every end comes with a hang-up: whatever an end asks for hangs on the state.
    if (state === SdkCallState.Ended) finishCall(call, connected);
    else if (isOpen(call)) useCallStore.getState().updateCallState(STATES[state] ?? "idle");
  });
  call.on(CallEvent.Error, (error) => failCall(call, error));
}

/** Ends a call with what went wrong; that stays on the screen until the user closes it. */
export function failCall(call: MatrixCall, error: unknown): void {
  console.error("[CallManager] Call error:", error);
  if (isOpen(call)) useCallStore.getState().endWithMessage(callErrorText(error));
  // The SDK ends the call after most errors by itself. After others the microphone would stay open behind the text.
  queueMicrotask(() => leaveCall(call));
}

function finishCall(call: MatrixCall, connected: boolean): void {
  // Whatever the other side's client has put there.
  console.info("[CallManager] Call ended:", cutText(call.hangupReason ?? "", REASON_MAX_CHARS));
  // The SDK does so too, once it has its statistics.
  stopTracks(call.localUsermediaStream);
  if (!isOpen(call)) return;
  if (!connected && CALL_FAILURE_REASONS.has(call.hangupReason)) {
    failCall(call, call.hangupReason);
    return;
  }
  useCallStore.getState().endWithMessage(hangupText(call, connected));
  setTimeout(() => {
    if (isActiveCall(call)) useCallStore.getState().setActiveCall(null);
  }, CALL_END_CLEAR_MS);
}

/** Whether the call is the store's and has not been given its last word. */
const isOpen = (call: MatrixCall): boolean =>
  isActiveCall(call) && useCallStore.getState().activeCall?.state !== "ended";
