/** From 0 to 1. */
export type ProgressListener = (progress: number) => void;

export interface MediaDownload {
  /** Nothing before the first report. */
  progress: number | null;
  listeners: Set<ProgressListener>;
  promise: Promise<Blob>;
}

/** The downloads under way, one for each media key. */
export const mediaDownloads = new Map<string, MediaDownload>();

const watchers = new Set<() => void>();

/** Null while no download of the key runs. */
export function getMediaDownloadProgress(key: string): number | null {
  const download = mediaDownloads.get(key);
  return download ? (download.progress ?? 0) : null;
}

/** Tells of every start, progress and end of any download. Answers how to stop that. */
export function watchMediaDownloads(watcher: () => void): () => void {
  watchers.add(watcher);
  return () => watchers.delete(watcher);
}

export function notifyMediaDownloadWatchers(): void {
  for (const watcher of watchers) watcher();
}

/** Whoever waits for one of them still gets its result. */
export function forgetMediaDownloads(): void {
  mediaDownloads.clear();
}
