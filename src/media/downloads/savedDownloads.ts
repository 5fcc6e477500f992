import { openSavedFile } from "../../app/native/savedFiles.ts";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";

/** Where each file was saved, by its media URI. The files outlast a sign-out, and so does this. */
const SAVED_DOWNLOADS_KEY = "wyndlark_saved_downloads";

function readSavedDownloads(): Map<string, unknown> {
  const saved = deviceStorage.readJSON(SAVED_DOWNLOADS_KEY);
  return new Map(isRecord(saved) ? Object.entries(saved) : []);
}

function changeSavedDownloads(change: (saved: Map<string, unknown>) => void): void {
  const saved = readSavedDownloads();
  change(saved);
  deviceStorage.writeJSON(SAVED_DOWNLOADS_KEY, Object.fromEntries(saved));
}

export function getSavedDownload(key: string): string | undefined {
  const location = readSavedDownloads().get(key);
  return typeof location === "string" ? location : undefined;
}

export function setSavedDownload(key: string, location: string): void {
  changeSavedDownloads((saved) => saved.set(key, location));
}

/** Answers false, and forgets the file, when the phone no longer finds it. */
export async function openSavedDownload(
  key: string,
  location: string,
  mimeType?: string,
  options?: { browser?: boolean },
): Promise<boolean> {
  try {
    await openSavedFile(location, mimeType, options);
    return true;
  } catch (error) {
    if (!isRecord(error) || error.code !== "NOT_FOUND") throw error;
    changeSavedDownloads((saved) => saved.delete(key));
    return false;
  }
}
