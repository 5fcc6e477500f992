/*
 * Checks which contents of call events may reach the SDK: each row is a content and whether it
 * counts as readable. The refused ones have a field of the wrong type, a stream without a usable
 * description, or a key that every object inherits.
 */
import { expect, test } from "vitest";
import { isReadableCallEvent } from "./readableCallEvent.ts";

const KEY = "org.matrix.msc3077.sdp_stream_metadata";
const ABOUT = { purpose: "m.usermedia", audio_muted: false };
/**
 * Names two stream IDs, "one" and "-". The dash is skipped, so only "one" needs a description.
 */
const offer = { type: "offer", sdp: "m=audio 9\r\na=msid:one track\r\na=msid:- track" };

// One row goes through JSON.parse because __proto__ in an object literal would set the prototype
// instead of making a key.
test.each<[string, object, boolean]>([
  ["an invitation", { offer, lifetime: 60_000, [KEY]: { one: ABOUT } }, true],
  ["one from a client without streams' descriptions", { offer, lifetime: 60_000 }, true],
  ["one without a lifetime", { offer }, false],
  ["an undescribed stream", { offer, lifetime: 60_000, [KEY]: { other: ABOUT } }, false],
  ["a description of nothing", { offer, lifetime: 60_000, [KEY]: { one: null } }, false],
  ["a built-in function", { [KEY]: { constructor: { keys: 0 } } }, false],
  ["one further down", JSON.parse(`{"${KEY}":{"one":{"deep":{"__proto__":{"call":0}}}}}`), false],
  ["one of a list", { [KEY]: { one: { deep: [] } } }, false],
  ["candidates", { candidates: [{ candidate: "" }] }, true],
  ["candidates that are none", { candidates: [null] }, false],
  ["a hang-up", { reason: "user_hangup" }, true],
  ["a reason that can't be shown", { reason: { toString: 5 } }, false],
])("the SDK gets to see %s: %s", (_, content, readable) => {
  expect(isReadableCallEvent({ ...content })).toBe(readable);
});
