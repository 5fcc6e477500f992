/*
 * Runs the on-device media store against an in-memory IndexedDB, checking its size limit, its
 * trimming order and what signing out does to it. The tests share one database and the access
 * token in `localStorage`, so the token is set before each test and the database deleted after it.
 * Results are checked by reading keys back, and a read also renews the entry's time of last use.
 */
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { CREDENTIAL_KEYS } from "../../session/credentials.ts";
import {
  clearKeptMedia,
  deleteMediaDb,
  readKeptMedia,
  readKeptMediaSoon,
  storeMediaBytes,
  trimMediaStore,
} from "./keptMedia.ts";

const bytes = (length: number) => new ArrayBuffer(length);

beforeEach(() => localStorage.setItem(CREDENTIAL_KEYS.accessToken, "token"));
afterEach(async () => {
  vi.useRealTimers();
  await deleteMediaDb();
});

// The limit is inclusive: 25 * 1024 * 1024 is 26,214,400, so one byte more is refused.
test("keeps media up to 25 MiB, and only for a signed-in user", async () => {
  await storeMediaBytes("largest", bytes(26_214_400), "video/mp4");
  await storeMediaBytes("too large", bytes(26_214_401), "video/mp4");
  localStorage.removeItem(CREDENTIAL_KEYS.accessToken);
  await storeMediaBytes("signed out", bytes(1), "image/png");

  expect(await readKeptMedia("largest").late).toMatchObject({ type: "video/mp4" });
  expect(await readKeptMediaSoon("too large")).toBeNull();
  expect(await readKeptMediaSoon("signed out")).toBeNull();
  // So many bytes take a busy machine a while.
}, 30_000);

test("trims what was neither written nor read for the longest time", async () => {
  // Only `Date` is faked, since the reads rely on real timers for their timeouts.
  vi.useFakeTimers({ toFake: ["Date"] });
  for (const [time, key] of ["a", "b", "c"].entries()) {
    vi.setSystemTime(time);
    await storeMediaBytes(key, bytes(100), "image/png");
  }
  vi.setSystemTime(10);
  // This read moves "a" from time 0 to 10, which leaves "b" at 1 as the oldest. Trimming 300 bytes
  // to 200 then deletes "b" alone.
  await readKeptMediaSoon("a");
  await trimMediaStore(200);
  expect(await readKeptMediaSoon("b")).toBeNull();
  expect(await readKeptMediaSoon("a")).not.toBeNull();
});

test("a write that was under way when the user signed out leaves nothing", async () => {
  // With the database open, the write is a moment away from it.
  await readKeptMediaSoon("late");
  // The write notes the generation before it first waits. The deletion raises it at once, so the
  // write finds a different number when it resumes and stops.
  const writing = storeMediaBytes("late", bytes(1), "image/png");
  await deleteMediaDb();
  await writing;
  expect(await indexedDB.databases()).toEqual([]);
  expect(await readKeptMediaSoon("late")).toBeNull();
});

test("the store is left alone once somebody has signed in", async () => {
  await storeMediaBytes("theirs", bytes(1), "image/png");
  await clearKeptMedia(() => false);
  expect(await readKeptMediaSoon("theirs")).not.toBeNull();
  await clearKeptMedia(() => true);
  expect(await readKeptMediaSoon("theirs")).toBeNull();
});
