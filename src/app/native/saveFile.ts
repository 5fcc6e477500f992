import { inertBlob } from "../media/cache/inertBlob.ts";
import { hasNativeDownloads } from "../platform.ts";
import { saveBlobToDevice } from "./savedFiles.ts";

const URL_LIFETIME_MS = 60_000;

interface SaveOptions {
  /** Phone app: opens the file once it is saved. */
  open?: boolean;
  /** Phone app: in the browser. */
  browser?: boolean;
}

/** Puts a file onto the user's device. The phone app answers where it lies; a browser keeps that to itself. */
export async function saveFile(
  source: Blob | string,
  name: string,
  mimeType?: string,
  options?: SaveOptions,
): Promise<{ uri?: string }> {
  const blob = typeof source === "string" ? await fetchBlob(source) : source;
  if (hasNativeDownloads) return saveBlobToDevice(blob, name, mimeType, options);

  const url = URL.createObjectURL(inertBlob(blob));
  const link = document.createElement("a");
  link.href = url;
  link.download = name;
  link.rel = "noopener";
  // Outside of the page: its user may be in another tab by now, and a click here would bring the client back from there.
  link.click();
  // The browser may still be reading it.
  setTimeout(() => URL.revokeObjectURL(url), URL_LIFETIME_MS);
  return {};
}

/** For a link to a file: the phone app's web view can't download by itself. In a browser the link stays a link. */
export function nativeSaveClickHandler(url: string, name: string, mimeType?: string) {
  return (event: Pick<Event, "preventDefault">): void => {
    if (!hasNativeDownloads) return;
    event.preventDefault();
    saveFile(url, name, mimeType).catch((error: unknown) => console.error("[download] Failed to save file:", error));
  };
}

async function fetchBlob(url: string): Promise<Blob> {
  const response = await fetch(url);
  if (!response.ok) throw new Error(`HTTP ${response.status}`);
  return response.blob();
}
