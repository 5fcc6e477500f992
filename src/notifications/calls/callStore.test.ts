/*
 * Checks the rules of the call store and of the remembered answer against real SDK call objects,
 * with fake timers in place of the clock. The store and the pending answer are module state shared
 * by all tests, so the store is emptied before each test, and each remembered answer overwrites
 * the last.
 */
import { CallState as SdkCallState, MatrixCall } from "matrix-js-sdk/lib/webrtc/call.js";
import { createClient } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { type ActiveCall, type CallState, useCallStore } from "./callStore.ts";
import { rememberCallAnswer, takePendingCallAnswer } from "./pendingCallAnswer.ts";

const client = createClient({ baseUrl: "https://server", userId: "@me:server", deviceId: "DEVICE" });

function activeCall(state: CallState): ActiveCall {
  // Each entry gets a call object of its own, which matters because the store tells calls apart by
  // identity.
  const call = new MatrixCall({ client, roomId: "!r:server" });
  return { call, roomId: "!r:server", type: "voice", direction: "outgoing", state };
}

const { setActiveCall, updateCallState, endWithMessage, endCall } = useCallStore.getState();
const current = () => useCallStore.getState().activeCall;

beforeEach(() => {
  // The clock starts at 1000, the value that the test of the start time expects.
  vi.useFakeTimers({ now: 1000 });
  useCallStore.setState({ activeCall: null });
});
afterEach(() => vi.useRealTimers());

// The second value says whether the newcomer wins. "dialing", "connecting" and "connected" count
// as under way and keep their place; "ringing" and "ended" give way.
test.each<[CallState, boolean]>([
  ["dialing", false],
  ["connecting", false],
  ["connected", false],
  ["ringing", true],
  ["ended", true],
])("another call that comes in while one is %s takes its place: %s", (state, replaces) => {
  const first = activeCall(state);
  const second = activeCall("ringing");
  setActiveCall(first);
  setActiveCall(second);
  expect(current()).toBe(replaces ? second : first);
  // Clearing works from every state, since null is never treated as an interrupting call.
  setActiveCall(null);
  expect(current()).toBeNull();
});

test("a call counts from when it first connected", () => {
  setActiveCall(activeCall("dialing"));
  updateCallState("connected");
  // The second "connected" comes at 6000, yet the start time stays 1000 because it is set only
  // while still undefined.
  vi.advanceTimersByTime(5000);
  updateCallState("connecting");
  updateCallState("connected");
  expect(current()).toMatchObject({ state: "connected", startTime: 1000 });
});

test("ending hangs up, and always clears the call", () => {
  const ended = activeCall("connected");
  // A newly made call isn't connected, so its state is faked to make leaving it a hang-up.
  vi.spyOn(ended.call, "state", "get").mockReturnValue(SdkCallState.Connected);
  // The hang-up throws, to show that endCall logs the failure and still empties the store.
  const hangup = vi.spyOn(ended.call, "hangup").mockImplementation(() => {
    throw new Error("no connection");
  });
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  setActiveCall(ended);
  endCall();
  expect(hangup).toHaveBeenCalledWith("user_hangup", false);
  expect(logged).toHaveBeenCalledOnce();
  // With no call in the store a late message changes nothing and doesn't bring the call back.
  endWithMessage("too late");
  expect(current()).toBeNull();
});

// An answer lives for 60,000 ms, so a wait of 59,000 is in time and one of 61,000 isn't. An empty
// ID fits any call.
test.each<[string, string, number, boolean]>([
  ["the same call", "call-1", 59_000, true],
  ["whichever call comes next", "", 0, true],
  ["another call", "call-2", 0, false],
  ["a call that comes too late", "call-1", 61_000, false],
])("an answer on the phone's own screen for %s", (_, answered, wait, taken) => {
  rememberCallAnswer(answered);
  vi.advanceTimersByTime(wait);
  expect(takePendingCallAnswer("call-1")).toBe(taken);
  // False in every row: the answer was either used up by the first take or never fitted.
  expect(takePendingCallAnswer("call-1")).toBe(false);
});
