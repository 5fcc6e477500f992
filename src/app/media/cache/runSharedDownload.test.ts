/*
 * Checks how callers with the same key share a download, and what is left once it ends in success,
 * failure or a sign-out. A promise settled by hand stands in for the transfer, so each test
 * decides when bytes arrive. The download registry and the memory cache are shared module state,
 * which is why every test uses its own key.
 */
import { expect, test, vi } from "vitest";
import { getMediaDownloadProgress, type ProgressListener } from "./mediaDownloads.ts";
import { clearMemoryMedia, peekMemoryMedia } from "./memoryMedia.ts";
import { runSharedDownload } from "./runSharedDownload.ts";

function startDownload() {
  const result = Promise.withResolvers<Blob>();
  const report = vi.fn<ProgressListener>();
  // Until `run` is called, `report` does nothing: only then does it pass its values on to the
  // download.
  const run = vi.fn((onProgress: ProgressListener) => {
    report.mockImplementation(onProgress);
    return result.promise;
  });
  return { ...result, report, run };
}

test("everybody who asks for the same media shares one download and hears of its progress", async () => {
  const { run, report, resolve } = startDownload();
  const [early, late] = [vi.fn(), vi.fn()];
  const first = runSharedDownload("mxc://a/1", run, early);
  // The download starts in a later microtask, so reporting right away would reach nobody.
  await vi.waitFor(() => expect(run).toHaveBeenCalled());
  report(0.5);
  // The latecomer is told 0.5 on joining, which is why both listeners end up with the same two
  // calls.
  const second = runSharedDownload("mxc://a/1", run, late);
  report(0.75);
  expect(getMediaDownloadProgress("mxc://a/1")).toBe(0.75);

  const blob = new Blob(["picture"]);
  resolve(blob);
  expect(await Promise.all([first, second])).toEqual([blob, blob]);
  expect(run).toHaveBeenCalledTimes(1);
  expect([early.mock.calls, late.mock.calls]).toEqual([
    [[0.5], [0.75]],
    [[0.5], [0.75]],
  ]);
  expect(getMediaDownloadProgress("mxc://a/1")).toBeNull();
  expect(peekMemoryMedia("mxc://a/1")).toBeDefined();
});

test("a failure reaches everybody, and the next try starts anew", async () => {
  const { run, reject } = startDownload();
  const waiting = [runSharedDownload("mxc://a/2", run), runSharedDownload("mxc://a/2", run)];
  reject(new Error("HTTP 404"));
  for (const outcome of await Promise.allSettled(waiting)) expect(outcome.status).toBe("rejected");
  // The failed download has left the registry, so this call starts its own `run` instead of
  // joining the old rejection.
  await expect(runSharedDownload("mxc://a/2", async () => new Blob())).resolves.toBeInstanceOf(Blob);
});

test("what arrives after a sign-out is not kept", async () => {
  const { run, resolve } = startDownload();
  const download = runSharedDownload("mxc://a/3", run);
  // The download noted the cache's generation when it was asked for, before this raises it. Its
  // caller still gets the blob.
  clearMemoryMedia();
  resolve(new Blob(["picture"]));
  await download;
  expect(peekMemoryMedia("mxc://a/3")).toBeUndefined();
});
