/*
 * Passes ready answers through the step, where a refusal shows as a rejected promise. Only strings
 * are tested for being blank or opening with a brace, so the Blob passes whatever it holds.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { expect, test } from "vitest";
import { refuseForeignPages } from "./refuseForeignPages.ts";

test.each([
  ["{}", true],
  [' {"one_time_keys":{}}\n', true],
  ["", true],
  [new Blob(["<p>a file</p>"]), true],
  ["<!doctype html><title>Sign in to this network</title>", false],
  ["OK", false],
])("%o counts as the server's answer: %s", async (answer, counts) => {
  const request = refuseForeignPages({} as MatrixClient, async () => answer);
  const outcome = request("PUT" as never, "/sendToDevice/m.room.encrypted/m1").catch(() => "refused");
  expect(await outcome).toBe(counts ? answer : "refused");
});
