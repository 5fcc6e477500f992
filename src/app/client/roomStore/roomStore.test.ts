/*
 * Checks that opening ends with false and a memory store when the sync token never comes; the fake
 * timers must be in place before the limit starts to run.
 */
import { type IndexedDBStore, type MatrixClient, MemoryStore } from "matrix-js-sdk";
import { expect, test, vi } from "vitest";
import { openRoomStore } from "./roomStore.ts";

test("a database that opens and then doesn't answer is given up in time", async () => {
  vi.useFakeTimers();
  const client = {} as MatrixClient;
  const store = { startup: async () => {}, getSavedSyncToken: () => new Promise(() => {}) };
  const opening = openRoomStore(client, store as unknown as IndexedDBStore);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(await opening).toBe(false);
  expect(client.store).toBeInstanceOf(MemoryStore);
});
