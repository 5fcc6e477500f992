/*
 * Puts made-up key listings and last-seen times through canHandOver, which needs no client or
 * server. A device passes only if the account's current self-signing key is among its signatures
 * and it was seen recently enough.
 */
import { expect, test } from "vitest";
import { canHandOver } from "./identityElsewhere.ts";

const ANN = "@ann:hs";
const NOW = Date.UTC(2026, 5, 1);
const daysAgo = (days: number) => NOW - days * 24 * 3600_000;

/** What the server shows of an account with one other device, which this key has signed. */
function published(signedBy: string, identity = "ed25519:self") {
  const device = { algorithms: [], device_id: "OTHER", user_id: ANN, keys: {} };
  // The device's own signature is always there. Passing "ed25519:OTHER" as signedBy just repeats
  // that entry, so no identity has signed.
  const signatures = { [ANN]: { "ed25519:OTHER": "…", [signedBy]: "…" } };
  return {
    failures: {},
    device_keys: { [ANN]: { OTHER: { ...device, signatures } } },
    self_signing_keys: { [ANN]: { keys: { [identity]: "self" }, usage: [], user_id: ANN, signatures: {} } },
  };
}

test.each([
  ["another app that was in use lately", published("ed25519:self"), daysAgo(3), true],
  ["one on a server that doesn't tell when", published("ed25519:self"), undefined, true],
  ["a device that nobody has used for months", published("ed25519:self"), daysAgo(90), false],
  ["a bot's device, which the identity doesn't know", published("ed25519:OTHER"), daysAgo(0), false],
  ["a device of an earlier identity", published("ed25519:earlier"), daysAgo(0), false],
  ["a device of an account without one", { failures: {}, device_keys: {} }, daysAgo(0), false],
])("%s", (_, keys, lastSeen, can) => {
  // NOW is handed in, so the 3 and 90 days don't shift with the real clock.
  expect(canHandOver({ device_id: "OTHER", last_seen_ts: lastSeen }, ANN, keys, NOW)).toBe(can);
});
