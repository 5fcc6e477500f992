import { getClient } from "../client/clientState.ts";
import { onLineBack } from "../client/onLineBack.ts";
import { inertBlob } from "./cache/inertBlob.ts";
import { forgetKeptMedia } from "./cache/keptMedia.ts";
import type { ProgressListener } from "./cache/mediaDownloads.ts";
import { dropMemoryMedia, releaseMemoryMedia, takeMemoryMedia } from "./cache/memoryMedia.ts";
import { runSharedDownload } from "./cache/runSharedDownload.ts";
import { type DownloadOptions, downloadMedia, type MediaSource } from "./downloadMedia.ts";
import { isMxc } from "./mxcToAuthenticatedUrl.ts";
import { loadPreviewImage, previewKey, readKeptPreview } from "./previewImage.ts";

interface WantedMedia extends Pick<DownloadOptions, "mimeType" | "encryptedFile" | "expectedSize"> {
  mxc: string;
  isPreview: boolean;
  /** What the caches hold under this key proved unusable. */
  retryKey?: string;
}

/** How far the media has come. It is loading while it has neither an address nor an error. */
export interface HeldMedia {
  blobUrl?: string;
  /** Of what is shown: the whole file stands in for a preview that can't be had. */
  key?: string;
  source?: MediaSource;
  progress?: number;
  error?: string;
}

/** Gets media ready for a view and keeps its address valid. Answers how to let go of it. */
export function holdMedia(wanted: WantedMedia, tell: (media: HeldMedia) => void): () => void {
  let held = true;
  let release: (() => void) | undefined;

  function showFromMemory(key: string, source: MediaSource): boolean {
    const blobUrl = takeMemoryMedia(key);
    if (!blobUrl) return false;
    release = () => releaseMemoryMedia(key, blobUrl);
    tell({ blobUrl, key, source });
    return true;
  }

  async function load(): Promise<void> {
    try {
      const { blob, key, source } = await fetchMedia(wanted, (progress) => held && tell({ progress }));
      if (!held || showFromMemory(key, source)) return;
      const blobUrl = URL.createObjectURL(inertBlob(blob));
      release = () => URL.revokeObjectURL(blobUrl);
      tell({ blobUrl, key, source });
    } catch (error) {
      if (!held) return;
      console.error("[useAuthenticatedMedia] Failed to load/decrypt media:", error);
      tell({ error: (error instanceof Error && error.message) || "Failed to load media" });
      release = onLineBack(loadAgain);
    }
  }

  function loadAgain(): void {
    release?.();
    release = undefined;
    tell({});
    void load();
  }

  if (wanted.retryKey) {
    dropMemoryMedia(wanted.retryKey);
    void forgetKeptMedia(wanted.retryKey);
  }
  // The whole picture is there when it was sent from here, and serves as its own preview.
  const keys = wanted.isPreview ? [previewKey(wanted.mxc), wanted.mxc] : [wanted.mxc];
  if (!keys.some((key) => showFromMemory(key, "memory"))) void load();
  return () => {
    held = false;
    release?.();
  };
}

async function fetchMedia(
  { mxc, isPreview, retryKey, ...file }: WantedMedia,
  listener: ProgressListener,
): Promise<{ blob: Blob; key: string; source: MediaSource }> {
  const client = getClient();
  if (!client) throw new Error("No Matrix client");
  if (!isMxc(mxc)) throw new Error("Invalid MXC URL");

  let source: MediaSource = "server";
  const onSource = (found: MediaSource) => {
    source = found;
  };
  const key = previewKey(mxc);
  if (isPreview) {
    const loadPreview = () => loadPreviewImage(client, mxc, { fresh: retryKey === key, onSource });
    // Without a preview the picture itself is shown.
    const blob = await runSharedDownload(key, loadPreview).catch(() => null);
    if (blob) return { blob, key, source };
  }

  try {
    const options = { ...file, fresh: retryKey === mxc, onSource };
    const download = (onProgress: ProgressListener) => downloadMedia(client, mxc, { ...options, onProgress });
    return { blob: await runSharedDownload(mxc, download, listener), key: mxc, source };
  } catch (error) {
    const blob = isPreview && retryKey !== key ? await readKeptPreview(mxc) : null;
    if (!blob) throw error;
    return { blob, key, source: "device" };
  }
}
