/*
 * Runs restoreRoomKeys on a fake clock with a crypto object whose download ends only when the test
 * says so. The tests report progress or reject by hand and then look at how the restore ended.
 */
import type { CryptoApi } from "matrix-js-sdk/lib/crypto-api/index.js";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { KEY_RESTORE_STALL_MS, restoreRoomKeys } from "./restoreRoomKeys.ts";

/**
 * Vitest moves vi.mock above the imports, so the function that its factory uses must be hoisted as
 * well.
 */
const reportClientError = vi.hoisted(() => vi.fn());
vi.mock("../../app/errors/clientErrorReports.ts", () => ({ reportClientError }));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  reportClientError.mockClear();
});

function startRestore() {
  const restore = Promise.withResolvers<unknown>();
  let progress: (() => void) | undefined;
  const crypto = {
    restoreKeyBackup: ({ progressCallback }: { progressCallback: () => void }) => {
      progress = progressCallback;
      return restore.promise;
    },
  } as unknown as CryptoApi;
  const ended = vi.fn();
  // One mock takes both outcomes: it is called with undefined on success and with the error on
  // failure.
  void restoreRoomKeys(crypto).then(ended, ended);
  return { restore, report: () => progress?.(), ended };
}

test("goes on without the rest once nothing has come for a while", async () => {
  const { report, ended } = startRestore();
  // Progress after 29,999 ms starts the wait anew, so another 29,999 ms pass without a stall and
  // the next millisecond brings it.
  await vi.advanceTimersByTimeAsync(KEY_RESTORE_STALL_MS - 1);
  report();
  await vi.advanceTimersByTimeAsync(KEY_RESTORE_STALL_MS - 1);
  expect(ended).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(ended).toHaveBeenCalledWith(undefined);
  expect(reportClientError).toHaveBeenCalledExactlyOnceWith(
    "key-restore-stalled",
    new Error("Bulk key download stalled"),
  );
});

test("a failed download fails the restore", async () => {
  const { restore, ended } = startRestore();
  restore.reject(new Error("no such backup"));
  // Advancing by nothing lets the pending promise callbacks run without bringing the stall closer.
  await vi.advanceTimersByTimeAsync(0);
  expect(ended).toHaveBeenCalledWith(new Error("no such backup"));
  expect(reportClientError).not.toHaveBeenCalled();
});
