import { readAsDataUrl } from "../media/cache/readAsDataUrl.ts";
import { isAndroid } from "../platform.ts";
import { Downloads } from "./plugins.ts";

const UNKNOWN_TYPE = "application/octet-stream";

interface SaveOptions {
  /** Opens the file once it is saved; on unless told otherwise. */
  open?: boolean;
  browser?: boolean;
}

/** Saves a file on the phone. The address in the answer opens it later. */
export async function saveBlobToDevice(
  blob: Blob,
  name: string,
  mimeType?: string,
  { open = true, browser = false }: SaveOptions = {},
): Promise<{ uri: string }> {
  const dataUrl = await readAsDataUrl(blob);
  // The type before the bytes can hold commas of its own.
  const data = dataUrl.slice(dataUrl.lastIndexOf(",") + 1);
  return Downloads.save({
    name: plainName(name),
    mimeType: mimeType || blob.type || UNKNOWN_TYPE,
    data,
    open,
    browser,
  });
}

/** The sender names a file, but has no say in where it goes. */
function plainName(name: string): string {
  return name.replace(/[/\\\p{Cc}]/gu, "_").replace(/^\.{0,2}$/, "file");
}

/** Fails with the code "NOT_FOUND" when the file is gone. */
export async function openSavedFile(
  uri: string,
  mimeType: string = UNKNOWN_TYPE,
  { browser = false }: { browser?: boolean } = {},
): Promise<void> {
  await Downloads.open({ uri, mimeType, browser });
}

/** While files are being saved, Android keeps the app running in the background. */
export function reportActiveDownloads(count: number): void {
  if (isAndroid()) void Downloads.transferring({ count }).catch(() => {});
}
