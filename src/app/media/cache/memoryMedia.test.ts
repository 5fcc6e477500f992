/*
 * Exercises the in-memory cache of object URLs: its size limits, the order in which entries are
 * dropped, and the holds that protect what a view shows. The blobs only claim their sizes, and the
 * URL functions are mocked, so no real memory is filled. The cache is module state and has to be
 * cleared after each test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  clearMemoryMedia,
  dropMemoryMedia,
  keepMediaInMemory,
  peekMemoryMedia,
  releaseMemoryMedia,
  takeMemoryMedia,
} from "./memoryMedia.ts";

const MIB = 1024 * 1024;

/** A blob that only says how large it is. */
class LargeBlob extends Blob {
  override readonly size: number;
  constructor(mebibytes: number) {
    super([], { type: "image/png" });
    this.size = mebibytes * MIB;
  }
}

const keep = (key: string, mebibytes: number) => keepMediaInMemory(key, new LargeBlob(mebibytes));

beforeEach(() => {
  let count = 0;
  // Each call gives a new address, which lets a test tell replaced media from what was there
  // before.
  vi.spyOn(URL, "createObjectURL").mockImplementation(() => `blob:${(count += 1)}`);
  vi.spyOn(URL, "revokeObjectURL").mockReturnValue();
});
afterEach(clearMemoryMedia);

test("keeps blobs of up to 50 MiB", () => {
  expect(keep("large", 50)).toBe(true);
  expect(keep("too large", 51)).toBe(false);
});

test("makes room by dropping what was not used for the longest time", () => {
  for (const key of ["a", "b", "c", "d"]) keep(key, 47);
  // Taking "a" moves it to the end of the order, so "b" comes first. With "e" the total is 188 +
  // 20 = 208 MiB, over the limit of 200, and dropping "b" brings it to 161.
  releaseMemoryMedia("a", takeMemoryMedia("a") ?? "");
  keep("e", 20);
  expect(["a", "b", "c", "d", "e"].filter((key) => peekMemoryMedia(key))).toEqual(["a", "c", "d", "e"]);
});

test("what is on screen stays, and a newcomer has to go instead", () => {
  const urls = ["a", "b", "c", "d"].map((key) => {
    keep(key, 47);
    return takeMemoryMedia(key) ?? "";
  });
  // All four others are held, so the newcomer is the only entry that trimming may drop.
  expect(keep("e", 20)).toBe(false);
  releaseMemoryMedia("b", urls[1] ?? "");
  expect(keep("e", 20)).toBe(true);
  expect(peekMemoryMedia("b")).toBeUndefined();
});

test("a view that held dropped media has no say over what came in its place", () => {
  keep("a", 40);
  const outdated = takeMemoryMedia("a") ?? "";
  dropMemoryMedia("a");
  keep("a", 40);
  const shown = takeMemoryMedia("a");
  releaseMemoryMedia("a", outdated);
  // The total reaches 40 + 4 * 45 = 220 MiB. Had the outdated release counted, "a" would be first
  // to go.
  for (const key of ["b", "c", "d", "e"]) keep(key, 45);
  expect(peekMemoryMedia("a")).toBe(shown);
});
