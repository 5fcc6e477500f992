/*
 * Lets callers that ask for the same key at the same time share one run. The first call registers
 * a record that later ones join, and progress goes through that record to listeners and watchers.
 * A finished blob enters the memory cache before the record is removed.
 */
import {
  type MediaDownload,
  mediaDownloads,
  notifyMediaDownloadWatchers,
  type ProgressListener,
} from "./mediaDownloads.ts";
import { keepMediaInMemory, memoryMediaGeneration } from "./memoryMedia.ts";

type Run = (onProgress: ProgressListener) => Promise<Blob>;

/** Joins the running download of the key, or starts one. Every view that waits hears of the progress. */
export async function runSharedDownload(key: string, run: Run, listener?: ProgressListener): Promise<Blob> {
  const download = mediaDownloads.get(key) ?? startDownload(key, run);
  if (listener) {
    download.listeners.add(listener);
    if (download.progress !== null) listener(download.progress);
  }
  try {
    return await download.promise;
  } finally {
    if (listener) download.listeners.delete(listener);
  }
}

function startDownload(key: string, run: Run): MediaDownload {
  // Taken before anything is awaited, so that clearing the cache at any later moment shows as a
  // different number.
  const generation = memoryMediaGeneration();
  const listeners = new Set<ProgressListener>();

  async function download(): Promise<Blob> {
    try {
      const blob = await run((progress) => {
        record.progress = progress;
        for (const listener of listeners) listener(progress);
        notifyMediaDownloadWatchers();
      });
      if (memoryMediaGeneration() === generation) keepMediaInMemory(key, blob);
      return blob;
    } finally {
      // After the registry was cleared, a newer download may be registered under this key, and its
      // record must stay.
      if (mediaDownloads.get(key) === record) mediaDownloads.delete(key);
      notifyMediaDownloadWatchers();
    }
  }

  // Starting in a microtask ensures that `record` is assigned and registered before `run` can
  // report progress.
  const record: MediaDownload = { progress: null, listeners, promise: Promise.resolve().then(download) };
  mediaDownloads.set(key, record);
  notifyMediaDownloadWatchers();
  return record;
}
