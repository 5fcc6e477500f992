/*
 * Takes calls from the SDK or the user into the store, and carries out answering, rejecting and
 * placing them. Both incoming and outgoing calls pass through takeCall, which lets the store
 * decide whether the page is free, and only then are they tracked. Opening the microphone and
 * sending are asynchronous, so the code asks again after each wait whether the call is still
 * wanted, and stops the captured tracks if not. Failures go to failCall for the call's state and
 * are thrown on to the caller.
 */
import { ClientEvent, type MatrixCall, type MatrixClient, SyncState } from "matrix-js-sdk";
import { CallErrorCode, CallState, CallType } from "matrix-js-sdk/lib/webrtc/call.js";
import { CallEventHandlerEvent } from "matrix-js-sdk/lib/webrtc/callEventHandler.js";
import { clientFor } from "../../app/client/sending/clientFor.ts";
import { isAndroid } from "../../app/platform.ts";
import { finishRecordings } from "../../media/voice/voiceRecorders.ts";
import { captureForAnswer, captureMedia, ownFeed, stopTracks } from "./callMedia.ts";
import { callPartyInfo } from "./callParty.ts";
import { type ActiveCall, isActiveCall, useCallStore } from "./callStore.ts";
import { takePendingCallAnswer } from "./pendingCallAnswer.ts";
import { endCallLeftBehind, noteCallLeftBehind } from "./signals/callLeftBehind.ts";
import { announceCall } from "./signals/callMarkers.ts";
import { hearCallEvents } from "./signals/hearCallEvents.ts";
import { isRefused, remindOfCalls } from "./signals/keptInvitations.ts";
import { leaveCall, noteAnswer, refuseCall } from "./signals/leaveCall.ts";
import { failCall, trackCallState } from "./trackCallState.ts";

let callManagerClient: MatrixClient | undefined;

/** From now on calls to this client ring in the page. */
export function initializeCallManager(client: MatrixClient): void {
  // A second start with the same client would attach every listener twice, and each incoming call
  // would be handled twice.
  if (client === callManagerClient) {
    console.info("[CallManager] Already initialized");
    return;
  }
  callManagerClient = client;
  hearCallEvents(client);
  client.on(CallEventHandlerEvent.Incoming, (call) => receiveCall(client, call));
  remindOfCalls(client);
  endCallLeftBehind(client);
  noteCallLeftBehind(client);
  client.on(ClientEvent.Sync, (state) => {
    if (state === SyncState.Stopped) leaveRingingToOthers();
  });
  // Imported on demand, so other platforms don't load the bridge from here.
  if (isAndroid()) {
    void import("./phone/callBridge.ts").then(({ startCallBridge }) =>
      startCallBridge(client, (callId) => {
        // The answer counts only if its call is still the one in the store. One for a call that
        // has been replaced or cleared is dropped.
        const call = useCallStore.getState().activeCall?.call;
        if (call?.callId === callId) answerQuietly(call);
      }),
    );
  }
}

function receiveCall(client: MatrixClient, call: MatrixCall): void {
  const caller = call.getOpponentMember()?.userId;
  console.info("[CallManager] Incoming call from:", caller);
  // The SDK also hands over calls whose offer it couldn't read.
  if (call.state !== CallState.Ringing || isRefused(client, call)) return;
  const { roomId } = call;
  const type = call.type === CallType.Video ? "video" : "voice";
  const party = callPartyInfo(client, roomId, caller);
  if (!takeCall({ call, roomId, type, direction: "incoming", state: "ringing", ...party })) {
    refuseCall(call, CallErrorCode.UserBusy);
    return;
  }
  trackCallState(call);
  // Has to come after takeCall, because answerCall returns at once for a call that isn't the
  // active one.
  if (takePendingCallAnswer(call.callId)) answerQuietly(call);
}

export async function placeCall(roomId: string, type: ActiveCall["type"]): Promise<void> {
  console.info(`[CallManager] Placing ${type} call to room:`, roomId);
  const client = await clientFor(roomId);
  const call = client.createCall(roomId);
  if (!call) throw new Error("Failed to create call - WebRTC may not be supported");
  const party = callPartyInfo(client, roomId);
  // If another call is under way the store keeps that one, and this attempt ends without an error
  // and before any device is opened.
  if (!takeCall({ call, roomId, type, direction: "outgoing", state: "dialing", ...party })) return;
  trackCallState(call);
  // It rings nowhere until there is something to send.
  useCallStore.getState().updateCallState("connecting");
  let stream: MediaStream | undefined;
  try {
    stream = await captureMedia({ audio: true, video: type === "video" });
    // Opening the devices can take as long as the user needs for the browser's question. If the
    // call has left the store by then, nothing is sent and the last branch cleans up.
    if (isActiveCall(call)) await call.placeCallWithCallFeeds([ownFeed(client, call, stream)]);
  } catch (error) {
    // The stream is undefined if the capture itself failed, which stopTracks accepts. If placing
    // failed, this turns the microphone and camera off.
    stopTracks(stream);
    console.error("[CallManager] Failed to place call:", error);
    failCall(call, error);
    throw error;
  }
  // Asked again because sending is a wait too, in which the call can end or be cleared from the
  // store.
  if (isActiveCall(call) && !call.callHasEnded()) {
    announceCall(client, call, type === "video");
    console.info("[CallManager] Call placed successfully");
  } else {
    // The user has hung up meanwhile.
    stopTracks(stream);
    leaveCall(call);
  }
}

export async function answerCall(call: MatrixCall): Promise<void> {
  console.info("[CallManager] Answering call");
  const client = callManagerClient;
  if (!client || !isActiveCall(call)) return;
  // The browser may ask the user for the microphone first, and the ringing is over already.
  useCallStore.getState().updateCallState("connecting");
  try {
    const stream = await captureForAnswer(call.hasRemoteUserMediaVideoTrack);
    // The caller may have given up, or the call ended, while the devices were being opened.
    // Answering is pointless then, and the fresh tracks must be stopped or the microphone stays
    // on.
    if (call.state !== CallState.Ringing) return stopTracks(stream);
    noteAnswer(call);
    call.answerWithCallFeeds([ownFeed(client, call, stream)]);
    console.info("[CallManager] Call answered");
  } catch (error) {
    console.error("[CallManager] Failed to answer call:", error);
    failCall(call, error);
    throw error;
  }
}

export function rejectCall(call: MatrixCall): void {
  console.info("[CallManager] Rejecting call");
  // First, so that nothing shows or sounds for its end.
  if (isActiveCall(call)) useCallStore.getState().setActiveCall(null);
  try {
    // This may throw, but the store is already cleared by then, so the call is gone from the page
    // either way.
    leaveCall(call);
  } catch (error) {
    console.error("[CallManager] Failed to reject call:", error);
  }
}

/** Its failure shows on the call's screen. */
function answerQuietly(call: MatrixCall): void {
  void answerCall(call).catch(() => {});
}

/** Makes a call the page's, unless another is under way. One that only rang so far gives way, and its caller is told. */
function takeCall(next: ActiveCall): boolean {
  // The previous call has to be read before the store is written, or there would be nothing left
  // to refuse below.
  const { activeCall: last, setActiveCall } = useCallStore.getState();
  setActiveCall(next);
  // setActiveCall doesn't report whether it accepted the call, so the store is read back. With a
  // "connected" call in it the new one is turned away and this is false; with a "ringing" one the
  // new call is in and the old one gets the busy refusal.
  if (!isActiveCall(next.call)) return false;
  finishRecordings();
  if (last?.call.state === CallState.Ringing) refuseCall(last.call, CallErrorCode.UserBusy);
  return true;
}

/** A tab that has lost the client can't answer any more. */
function leaveRingingToOthers(): void {
  const { activeCall, setActiveCall } = useCallStore.getState();
  // Clears the store without refusing the call, so the caller isn't turned down on behalf of the
  // user's other devices.
  if (activeCall?.state === "ringing") setActiveCall(null);
}
