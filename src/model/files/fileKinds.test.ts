/*
 * Checks how files are classified by name and MIME type, which type they are sent with, and how
 * their sizes read.
 */
import { expect, test } from "vitest";
import { detectFileKind, normalizeTextMimeType } from "./fileKinds.ts";
import { formatFileSize } from "./formatFileSize.ts";

// A known name wins over the given type: "page.html" stays HTML although it comes as text/plain.
// The last row holds a key that a plain object would find on its prototype.
test.each([
  [" README.MD ", undefined, { kind: "markdown" }],
  ["Dockerfile", undefined, { kind: "text" }],
  ["page.html", "text/plain", { kind: "html" }],
  ["logo.svg", "image/svg+xml", { kind: "code", language: "markup" }],
  [".env", undefined, null],
  ["data.bin", "Application/JSON; charset=utf-8", { kind: "code", language: "json" }],
  ["x.constructor", "constructor", null],
])("%j of type %s is %j", (name, type, kind) => {
  expect(detectFileKind(name, type)).toEqual(kind);
});

test.each([
  ["main.ts", "video/mp2t", "text/plain"],
  ["notes.md", "", "text/markdown"],
  ["a.json", "application/json", "application/json"],
  ["a.pdf", "", ""],
  ["clip.mp4", "video/mp4", "video/mp4"],
])("%s, picked as %j, is sent as %j", (name, type, sent) => {
  expect(normalizeTextMimeType(name, type)).toBe(sent);
});

// Units end at GB, so 2 ** 40 bytes read as 1024 GB.
test.each([
  [0, "0 B"],
  [1023, "1023 B"],
  [1536, "1.5 KB"],
  [2 ** 40, "1024 GB"],
])("%d bytes are %s", (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});
