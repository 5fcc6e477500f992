import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import type { EncryptedFile } from "../../app/media/attachmentCrypto.ts";
import type { ProgressListener } from "../../app/media/cache/mediaDownloads.ts";
import { runSharedDownload } from "../../app/media/cache/runSharedDownload.ts";
import { downloadMedia } from "../../app/media/downloadMedia.ts";
import { reportActiveDownloads } from "../../app/native/savedFiles.ts";
import { saveFile } from "../../app/native/saveFile.ts";
import { setSavedDownload } from "./savedDownloads.ts";

export interface FileToSave {
  /** The media URI, of an encrypted file that of its ciphertext. Every view knows the file by it. */
  url: string;
  name: string;
  mimeType?: string;
  encryptedFile?: EncryptedFile;
  size?: number;
  /** Phone app: opens the file once it is saved, unless this is false. */
  open?: boolean;
  streamUrl?: string | null;
}

type DownloadState =
  | { status: "saving"; progress: number | null }
  | { status: "saved"; uri: string }
  | { status: "failed" };

/** The latest save of a file. The ID tells its run from one that a sign-out has outdated. */
type DownloadEntry = DownloadState & { id: number };

export const useDownloadsStore = create<{ downloads: ReadonlyMap<string, DownloadEntry> }>(() => ({
  downloads: new Map(),
}));

let runs = 0;

const entryOf = (url: string) => useDownloadsStore.getState().downloads.get(url);

const countSaving = (downloads: ReadonlyMap<string, DownloadEntry>) =>
  [...downloads.values()].filter(({ status }) => status === "saving").length;

function setDownloads(downloads: ReadonlyMap<string, DownloadEntry>): void {
  const before = countSaving(useDownloadsStore.getState().downloads);
  useDownloadsStore.setState({ downloads });
  if (countSaving(downloads) !== before) reportActiveDownloads(countSaving(downloads));
}

/** At sign-out. A file that is still arriving is not saved any more. */
export function forgetDownloads(): void {
  setDownloads(new Map());
}

/** Saves a file of a message onto the device. A failure becomes the file's state. */
export async function runDownload(file: FileToSave): Promise<void> {
  const { url, name, mimeType, encryptedFile, size, open, streamUrl } = file;
  if (entryOf(url)?.status === "saving") return;
  runs += 1;
  const id = runs;
  const isCurrent = () => entryOf(url)?.id === id;
  const write = (state: DownloadState) =>
    setDownloads(new Map(useDownloadsStore.getState().downloads).set(url, { ...state, id }));

  write({ status: "saving", progress: null });
  try {
    const client = getClient();
    if (!client) throw new Error("No Matrix client");
    const download = (onProgress: ProgressListener) =>
      downloadMedia(client, url, { mimeType, encryptedFile, expectedSize: size, streamUrl, onProgress });
    const blob = await runSharedDownload(
      url,
      download,
      (progress) => isCurrent() && write({ status: "saving", progress }),
    );
    if (!isCurrent()) return;
    const { uri = "downloaded" } = await saveFile(blob, name, mimeType, { open });
    setSavedDownload(url, uri);
    if (isCurrent()) write({ status: "saved", uri });
  } catch (error) {
    console.error("[downloads] Failed to download file:", error);
    if (isCurrent()) write({ status: "failed" });
  }
}
