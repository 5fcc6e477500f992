/*
 * Runs MIME types through `inertBlob` and compares the type that comes out, covering parameters,
 * letter-perfect matches and everything that falls back to the unknown type.
 */
import { expect, test } from "vitest";
import { inertBlob } from "./inertBlob.ts";

const UNKNOWN = "application/octet-stream";

test.each([
  ["image/png", "image/png"],
  ["image/gif;a=b,text/html", "image/gif"],
  ["audio/webm; codecs=opus", "audio/webm"],
  ["application/pdf", "application/pdf"],
  ["video/mp4,text/html", UNKNOWN],
  ["video/x+xml", UNKNOWN],
  ["image/svg+xml", UNKNOWN],
  ["text/html", UNKNOWN],
  ["application/xhtml+xml", UNKNOWN],
  ["", UNKNOWN],
])("a blob of type %j is shown as %s", (type, shown) => {
  expect(inertBlob(new Blob(["x"], { type })).type).toBe(shown);
});
