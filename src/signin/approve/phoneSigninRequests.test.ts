/*
 * Feeds short made-up timelines to the listing function and reduces each result to live, settled
 * or none. One valid request is the base; the cases change a field, the sender or the events
 * around it.
 */
import { MatrixEvent } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { listPhoneSigninRequests } from "./phoneSigninRequests.ts";

const NOW = 1_000_000;
const SYSTEM = "@wyndlark-system:localhost";
/**
 * Ends one millisecond after `NOW`, the least that is still live. The lapsed case ends exactly at
 * `NOW`, as the comparison is strict.
 */
const REQUEST = { id: "r1", choices: [12, 47, 85], expires_ts: NOW + 1, device_name: "Wyndlark Chrome (Mac)" };

/**
 * A sender passed on as `undefined` still becomes `SYSTEM`.
 */
const event = (type: string, content: object, sender = SYSTEM) =>
  new MatrixEvent({ type, content, sender, origin_server_ts: NOW - 5 });
const ask = (request: object, sender?: string) =>
  event("m.room.message", { "com.wyndlark.signin_request": request }, sender);
const answer = (sender?: string) => event("com.wyndlark.signin_result", { id: "r1" }, sender);
/**
 * Fills the 30 events that are looked at, so a request before them is the 31st from the end and
 * drops out.
 */
const chatter = Array.from({ length: 30 }, () => event("m.room.message", { body: "hi" }));

test.each([
  ["a request", [ask(REQUEST)], "live"],
  ["one that has lapsed", [ask({ ...REQUEST, expires_ts: NOW })], "settled"],
  ["one that was answered on another device", [ask(REQUEST), answer()], "settled"],
  ["one that somebody else pretends to have answered", [ask(REQUEST), answer("@m:localhost")], "live"],
  ["one from somebody else", [ask(REQUEST, "@m:localhost")], "none"],
  ["one with two numbers", [ask({ ...REQUEST, choices: [12, "47", 85] })], "none"],
  ["one whose end is no number", [ask({ ...REQUEST, expires_ts: "later" })], "none"],
  ["one that lies too far back", [ask(REQUEST), ...chatter], "none"],
])("%s", (_, timeline, expected) => {
  const [found] = listPhoneSigninRequests(timeline, SYSTEM, NOW);
  expect(found ? (found.live ? "live" : "settled") : "none").toBe(expected);
  if (found) expect(found.device).toBe("Chrome on Mac");
});
