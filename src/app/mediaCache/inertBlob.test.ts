/*
 * Checks which blob types survive `inertBlob`.
 */
import { expect, test } from "vitest";
import { inertBlob } from "./inertBlob.ts";

// The JPEG case is matched without its parameter, yet keeps it, since the blob itself comes back.
test.each([
  ["image/png", true],
  ["image/jpeg; quality=high", true],
  ["audio/ogg", true],
  ["application/pdf", true],
  ["image/svg+xml", false],
  ["text/html", false],
  ["application/xhtml+xml", false],
  ["", false],
])("a blob of type %j keeps it: %s", (type, kept) => {
  expect(inertBlob(new Blob(["x"], { type })).type).toBe(kept ? type : "application/octet-stream");
});
