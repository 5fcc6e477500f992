import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { withTimeout } from "../../app/waiting/withTimeout.ts";

const LIMIT_WAIT_MS = 3000;

export interface RefusedUpload {
  isVideo: boolean;
  size: number;
  limit: number;
}

/** The last file that was too large, until the user has read that. */
export const useRefusedUploadStore = create<{ refused?: RefusedUpload }>()(() => ({}));

let limit: number | undefined;
let asking: Promise<void> | undefined;

/** Tells the user when it is so. Where the server doesn't name its limit in time, the file passes. */
export async function exceedsUploadLimit(file: Blob): Promise<boolean> {
  await learnUploadLimit();
  return exceedsKnownUploadLimit(file);
}

/** Asks the server once. Never fails. */
export async function learnUploadLimit(): Promise<void> {
  asking ??= getClient()
    ?.getMediaConfig(true)
    .then(
      (config) => void (limit = config["m.upload.size"]),
      () => void (asking = undefined),
    );
  // A file that passes wrongly is checked again before its upload.
  if (asking) await withTimeout(asking, LIMIT_WAIT_MS, "Reading the upload limit").catch(() => {});
}

/** The same without asking the server. */
export function exceedsKnownUploadLimit({ size, type }: Blob): boolean {
  if (typeof limit !== "number" || size <= limit) return false;
  useRefusedUploadStore.setState({ refused: { isVideo: type.startsWith("video/"), size, limit } });
  return true;
}
