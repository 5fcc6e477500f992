/*
 * Pins down which words a finished or failed call shows, comparing with the translated texts
 * themselves. The first table runs through reason, direction, side and connection; the second uses
 * errors shaped like those that the media capture throws.
 */
import { CallDirection, CallError, CallErrorCode, CallParty } from "matrix-js-sdk/lib/webrtc/call.js";
import { expect, test } from "vitest";
import { callErrorText, hangupText } from "./callTexts.ts";

const { Inbound, Outbound } = CallDirection;
const { Local, Remote } = CallParty;

// The same "user_hangup" gives three different texts here, depending on direction, on who hung up
// and on whether the call had connected.
test.each<[string, CallDirection, CallParty, string, boolean]>([
  ["Busy", Outbound, Remote, "user_busy", false],
  ["No answer", Outbound, Local, "invite_timeout", false],
  ["Answered on another device", Inbound, Remote, "answered_elsewhere", false],
  ["Call declined", Outbound, Remote, "user_hangup", false],
  ["Missed call", Inbound, Remote, "user_hangup", false],
  ["Call ended", Inbound, Remote, "user_hangup", true],
  ["Call ended", Outbound, Local, "user_hangup", false],
])("a call's last word is %s (%s, ended by the %s side with %s, connected: %s)", (text, ...end) => {
  const [direction, hangupParty, hangupReason, connected] = end;
  expect(hangupText({ direction, hangupParty, hangupReason }, connected)).toBe(text);
});

/**
 * CallError puts the inner error into its own message, so the browser's error name can still be
 * found in the text.
 */
const captureError = (name: string, message: string) =>
  new CallError(CallErrorCode.NoUserMedia, "Couldn't open it", new DOMException(message, name));

// "NotReadableError" matches none of the searched words and is recognised by the error code alone.
// The undefined row shows that a missing error still gets a text.
test.each<[string, unknown]>([
  ["No microphone or camera was found.", captureError("NotFoundError", "Requested device not found")],
  ["Wyndlark can't use your microphone", captureError("NotAllowedError", "Permission denied")],
  ["Wyndlark can't use your microphone", captureError("NotReadableError", "Could not start audio source")],
  ["The call couldn't connect.", new CallError(CallErrorCode.SendInvite, "Failed", new Error("fetch failed"))],
  ["The call couldn't connect.", undefined],
])("%s", (text, error) => expect(callErrorText(error)).toContain(text));
