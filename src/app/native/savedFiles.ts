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
  const data = await readAsBase64(blob);
  return Downloads.save({ name, mimeType: mimeType || blob.type || UNKNOWN_TYPE, data, open, browser });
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

function readAsBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(String(reader.result).replace(/^[^,]*,/, "")));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("Couldn't read the file")));
    reader.readAsDataURL(blob);
  });
}
