import { expect, test } from "vitest";
import { summarizeCallEvent } from "./summarizeCallEvent.ts";

const NOW = 1_000_000;

test.each([
  ["hangup", { duration: 75_000 }, false, 0, "Voice call 1:15"],
  ["hangup", { duration: 3_725_000, version: 1 }, true, 0, "Video call 62:05"],
  ["hangup", { duration: 400, version: "1" }, true, 0, "Voice call"],
  ["hangup", { duration: 9000, reason: "ice_failed" }, true, 0, "Voice call failed"],
  ["hangup", { reason: "user_busy" }, false, 0, "Declined voice call"],
  ["hangup", { reason: "invite_timeout" }, true, 0, "Unanswered voice call"],
  ["hangup", { reason: "invite_timeout" }, false, 0, "Missed voice call!"],
  ["hangup", {}, true, 0, "Cancelled voice call"],
  ["hangup", { offer: { sdp: "v=0\nm=video 9" } }, false, 0, "Missed video call!"],
  ["hangup", { _answered: true, duration: "long", offer: { sdp: 1 }, type: [] }, false, 0, "Voice call"],
  ["reject", {}, false, 0, "Declined voice call"],
  ["invite", {}, true, 60_000, "Calling…"],
  ["invite", {}, true, 60_001, "Unanswered voice call"],
  ["invite", { lifetime: 30_000 }, false, 30_001, "Missed voice call!"],
  ["answer", { duration: 9000 }, false, 0, "Voice call"],
  ["candidates", {}, false, 0, "Call"],
])("%s with %j, own %s, after %i ms: %s", (step, content, isOwn, age, said) => {
  const { label, duration, missed } = summarizeCallEvent(
    { type: `m.call.${step}`, content, isOwn, timestamp: NOW - age },
    NOW,
  );
  expect([label, duration].filter(Boolean).join(" ") + (missed ? "!" : "")).toBe(said);
});
