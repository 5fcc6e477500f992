import type { MatrixClient } from "matrix-js-sdk";
import { type KeptMedia, readKeptMedia, readKeptMediaSoon, storeMediaBytes } from "./cache/keptMedia.ts";
import { type DownloadOptions, requestMedia } from "./downloadMedia.ts";
import { PREVIEW_SIZE } from "./mxcToAuthenticatedUrl.ts";

/** Under which the caches know the server's smaller copy of a picture. */
export const previewKey = (mxc: string): string => `${mxc}#preview`;

const asBlob = ({ data, type }: KeptMedia) => new Blob([data], { type });

/** The server's smaller copy of a picture. Fails where the server makes none. */
export async function loadPreviewImage(
  client: MatrixClient,
  mxc: string,
  { fresh, onSource }: Pick<DownloadOptions, "fresh" | "onSource">,
): Promise<Blob> {
  const kept = fresh ? null : await readKeptMediaSoon(previewKey(mxc));
  onSource?.(kept ? "device" : "server");
  if (kept) return asBlob(kept);

  const response = await requestMedia(client, mxc, PREVIEW_SIZE.width, PREVIEW_SIZE.height);
  const type = response.headers.get("Content-Type") ?? "";
  if (!type.startsWith("image/")) throw new Error("No preview");
  const data = await response.arrayBuffer();
  void storeMediaBytes(previewKey(mxc), data, type);
  return asBlob({ data, type });
}

/** Waits longer for a slow database: for when the server can't be reached. */
export async function readKeptPreview(mxc: string): Promise<Blob | null> {
  const kept = await readKeptMedia(previewKey(mxc)).late;
  return kept && asBlob(kept);
}
