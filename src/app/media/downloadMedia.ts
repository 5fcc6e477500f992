import type { MatrixClient } from "matrix-js-sdk";
import { decryptAttachmentBytes, type EncryptedFile } from "./attachmentCrypto.ts";
import { forgetKeptMedia, type KeptMedia, readKeptMedia, storeMediaBytes } from "./cache/keptMedia.ts";
import type { ProgressListener } from "./cache/mediaDownloads.ts";
import { mxcToAuthenticatedUrl } from "./mxcToAuthenticatedUrl.ts";
import { readWithProgress } from "./readWithProgress.ts";

const UNKNOWN_TYPE = "application/octet-stream";

export type MediaSource = "memory" | "device" | "server";

export interface DownloadOptions {
  mimeType?: string;
  encryptedFile?: EncryptedFile;
  expectedSize?: number;
  onProgress?: ProgressListener;
  /** Where the file is playing from: read through it, its bytes travel only once. */
  streamUrl?: string | null;
  /** Doesn't look for a copy on the device. */
  fresh?: boolean;
  onSource?: (source: MediaSource) => void;
}

/** A whole file, decrypted: from the device where it lies there, else from the server. */
export async function downloadMedia(client: MatrixClient, mxc: string, options: DownloadOptions = {}): Promise<Blob> {
  const { mimeType, encryptedFile, expectedSize, onProgress, onSource } = options;
  const { data, type, source } = await findBytes(client, mxc, options);
  if (source === "device") onProgress?.(1);
  onSource?.(source);
  if (!encryptedFile) return new Blob([data], { type: mimeType || type });

  try {
    return new Blob([await decryptAttachmentBytes(data, encryptedFile)], { type: mimeType || UNKNOWN_TYPE });
  } catch (error) {
    if (source === "server") throw error;
    await forgetKeptMedia(mxc);
    return downloadMedia(client, mxc, { mimeType, encryptedFile, expectedSize, onProgress, onSource, fresh: true });
  }
}

/** Asks the homeserver for a media URI as the signed-in user; with a size, for a picture scaled down to it. */
export async function requestMedia(
  client: MatrixClient,
  mxc: string,
  width?: number,
  height?: number,
): Promise<Response> {
  const url = mxcToAuthenticatedUrl(mxc, client.baseUrl, width, height);
  if (!url) throw new Error("Failed to convert MXC URL to HTTP");
  const token = client.getAccessToken();
  if (!token) throw new Error("No access token available");
  const response = await fetch(url, { headers: { Authorization: `Bearer ${token}` } });
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response;
}

async function findBytes(
  client: MatrixClient,
  mxc: string,
  options: DownloadOptions,
): Promise<KeptMedia & { source: MediaSource }> {
  const kept = options.fresh ? undefined : readKeptMedia(mxc);
  const soon = await kept?.soon;
  if (soon) return { ...soon, source: "device" };
  try {
    return { ...(await fetchBytes(client, mxc, options)), source: "server" };
  } catch (error) {
    const late = await kept?.late;
    if (!late) throw error;
    return { ...late, source: "device" };
  }
}

async function fetchBytes(client: MatrixClient, mxc: string, options: DownloadOptions): Promise<KeptMedia> {
  const { streamUrl, expectedSize, onProgress } = options;
  // A stream that gives no answer is only a detour: the server is asked next.
  const streamed = streamUrl ? await fetch(streamUrl, { headers: { Range: "bytes=0-" } }).catch(() => null) : null;
  const response = streamed?.ok ? streamed : await requestMedia(client, mxc);
  const data = await readWithProgress(response, expectedSize, onProgress);
  const type = response.headers.get("Content-Type") || UNKNOWN_TYPE;
  void storeMediaBytes(mxc, data, type);
  return { data, type };
}
