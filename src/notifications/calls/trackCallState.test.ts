/*
 * Plays a call's end through trackCallState and checks the message in the store and whether it is
 * still there after the delay. The same reason, ice_failed, is a lasting failure before the call
 * has connected and an ordinary end that clears itself afterwards.
 */
import { createClient } from "matrix-js-sdk";
import { CallEvent, CallParty, CallState, MatrixCall } from "matrix-js-sdk/lib/webrtc/call.js";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { useCallStore } from "./callStore.ts";
import { trackCallState } from "./trackCallState.ts";

const client = createClient({ baseUrl: "https://server", userId: "@me:server", deviceId: "DEVICE" });

beforeEach(() => void vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

test.each<[string, string, boolean, boolean]>([
  ["user_hangup", "Call declined", false, false],
  ["ice_failed", "The call couldn't connect. Check your connection and try again.", false, true],
  ["ice_failed", "Call ended", true, false],
])("an end with %s says: %s (after a talk: %s; until it is closed: %s)", (reason, text, connected, stays) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const call = new MatrixCall({ client, roomId: "!r:server" });
  const { setActiveCall } = useCallStore.getState();
  // The tracker leaves the store alone unless this call is the active one. It also replaces what
  // the row before may have left there.
  setActiveCall({ call, roomId: call.roomId, type: "voice", direction: "outgoing", state: "dialing" });
  trackCallState(call);
  if (connected) call.emit(CallEvent.State, CallState.Connected, CallState.Connecting, call);
  // Has to be set before the end is emitted, as the handler reads the reason at once.
  Object.assign(call, { direction: "outbound", hangupReason: reason, hangupParty: CallParty.Remote });
  call.emit(CallEvent.State, CallState.Ended, CallState.InviteSent, call);
  expect(useCallStore.getState().activeCall).toMatchObject({ state: "ended", endMessage: text });
  // Exactly the delay after which an ordinary end is cleared; a failure sets no such timer.
  vi.advanceTimersByTime(2500);
  expect(useCallStore.getState().activeCall !== null).toBe(stays);
});
