/*
 * Plays the crypto module and the prompt against the real store: a request is made, and the
 * pending one is answered through its own functions. Fake timers move both the age of the cached
 * key and the time limit of a request.
 */
import type { SecretStorage } from "matrix-js-sdk";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import {
  cancelSecretStorageKeyRequest,
  clearCachedSecretStorageKey,
  requestSecretStorageKey,
  useSecretStorageKeyStore,
} from "./keyRequestStore.ts";

const MINUTE = 60_000;
const description: SecretStorage.SecretStorageKeyDescription = {
  name: "",
  algorithm: "m.secret_storage.v1.aes-hmac-sha2",
  iv: "",
  mac: "",
  passphrase: { algorithm: "m.pbkdf2", iterations: 1, salt: "" },
};
const ask = (keyId: string) => requestSecretStorageKey({ keys: { [keyId]: description } }, "m.cross_signing.master");
const pending = () => useSecretStorageKeyStore.getState().pendingRequest;
const key = new Uint8Array(32);

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, "info").mockReturnValue();
});
// The store outlives a single test, so a key left in it would answer the next one's request.
afterEach(() => {
  clearCachedSecretStorageKey();
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test("a given key serves further requests for five minutes from the answer on", async () => {
  // The request is in the store as soon as the call returns, before anything is awaited, so it can
  // be answered at once.
  const first = ask("K1");
  pending()?.resolve(["K1", key]);
  expect(await first).toEqual(["K1", key]);
  expect(pending()).toBeNull();

  // Four minutes and one make exactly five, and a key must be younger than that. Its use in
  // between doesn't renew it.
  vi.advanceTimersByTime(4 * MINUTE);
  expect(await ask("K1")).toEqual(["K1", key]);
  vi.advanceTimersByTime(MINUTE);
  void ask("K1");
  expect(pending()).not.toBeNull();
  // Settles the open request, which stops its timer and empties the slot.
  pending()?.resolve(null);
});

test("a key of another ID is asked for, and the old one forgotten", async () => {
  const first = ask("K1");
  pending()?.resolve(["K1", key]);
  await first;
  const other = ask("K2");
  expect(useSecretStorageKeyStore.getState().cachedKey).toBeNull();
  pending()?.resolve(null);
  expect(await other).toBeNull();
});

test("a request that lost its place to a newer one gets the same answer", async () => {
  // The later request takes the slot and remembers the earlier one, to which it passes the answer
  // because K1 is among its keys.
  const earlier = ask("K1");
  const later = ask("K1");
  pending()?.resolve(["K1", key]);
  expect(await Promise.all([earlier, later])).toEqual([
    ["K1", key],
    ["K1", key],
  ]);
});

test("nobody waits for ever", async () => {
  // The expectation is attached before the clock moves, so the rejection finds a handler.
  const slow = expect(ask("K1")).rejects.toThrow("Secret storage key request timed out");
  vi.advanceTimersByTime(5 * MINUTE);
  await slow;
  expect(pending()).toBeNull();
  const cancelled = expect(ask("K1")).rejects.toThrow("User cancelled secret storage key request");
  cancelSecretStorageKeyRequest();
  await cancelled;
  expect(pending()).toBeNull();
});
