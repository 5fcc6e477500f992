/*
 * Puts three functions on `window` with which the bench places, answers and ends a voice call, and
 * remembers the latest call so that it can be hung up.
 */
import type { MatrixCall, MatrixClient } from "matrix-js-sdk";
import { CallErrorCode, CallEvent, CallState } from "matrix-js-sdk/lib/webrtc/call.js";
import { CallEventHandlerEvent } from "matrix-js-sdk/lib/webrtc/callEventHandler.js";

declare global {
  interface Window {
    /** Both give the time at which their side is connected. */
    placeCall(roomId: string): Promise<number>;
    /**
     * Hears only calls that come in after it was asked, so it has to be waiting before the other
     * side calls.
     */
    answerNextCall(): Promise<number>;
    hangUp(): void;
  }
}

/** Lets the bench call from the page, and answer at once. */
export function offerCalls(client: MatrixClient): void {
  let current: MatrixCall | undefined;

  function connected(call: MatrixCall): Promise<number> {
    current = call;
    // Uses `Date.now()` because the two sides are separate pages, and `performance.now()` counts
    // from each page's own start.
    return new Promise((resolve, reject) => {
      call.on(CallEvent.State, (state) => state === CallState.Connected && resolve(Date.now()));
      call.on(CallEvent.Error, reject);
    });
  }

  window.placeCall = (roomId) => {
    const call = client.createCall(roomId);
    if (!call) throw new Error("No WebRTC");
    const time = connected(call);
    void call.placeVoiceCall();
    return time;
  };
  window.answerNextCall = async () => {
    const call = await new Promise<MatrixCall>((resolve) => client.once(CallEventHandlerEvent.Incoming, resolve));
    const time = connected(call);
    void call.answer();
    return await time;
  };
  window.hangUp = () => current?.hangup(CallErrorCode.UserHangup, false);
}
