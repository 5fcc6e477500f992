/*
 * Checks how failures of a log-in are sorted into kinds and how long a rate limit makes the user
 * wait. The cases mix answered requests, which count by code and status, with failures that have
 * only words.
 */
import { ConnectionError, HTTPError, MatrixError } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { classifyLoginError } from "./loginErrors.ts";

const refusal = (errcode: string | undefined, status: number, more = {}) =>
  // The address is in the error's message, with words that must not count.
  new MatrixError({ errcode, error: "No", ...more }, status, "https://network.forbidden.example/login");

// Some rows pin the order of the checks: a limit code with status 403 must not pass for wrong
// credentials, and "connection refused" in an answered 502 must not pass for offline.
test.each([
  [refusal("M_LIMIT_EXCEEDED", 403), "rate-limited"],
  [refusal(undefined, 429), "rate-limited"],
  [refusal("M_FORBIDDEN", 401), "credentials"],
  [new HTTPError("Server returned 403 error", 403), "credentials"],
  [refusal("M_UNKNOWN", 500), "other"],
  [new HTTPError("Server returned 502 error: connection refused", 502), "other"],
  [new ConnectionError("fetch failed", new TypeError("Load failed")), "offline"],
  [new TypeError("Load failed"), "offline"],
  [new Error("Too many requests"), "rate-limited"],
  [new Error("Something else"), "other"],
  ["timeout", "offline"],
])("%s is %s", (error, kind) => {
  expect(classifyLoginError(error).kind).toBe(kind);
});

// A wait of 0 would let the user retry at once, so it counts as none given and becomes 30 seconds.
test.each([
  [61_000, 61_000],
  [0, 30_000],
  [undefined, 30_000],
])("a wait of %s ms is one of %s ms", (asked, retryAfterMs) => {
  expect(classifyLoginError(refusal("M_LIMIT_EXCEEDED", 429, { retry_after_ms: asked }))).toMatchObject({
    retryAfterMs,
  });
});
