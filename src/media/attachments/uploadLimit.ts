import type { MatrixClient } from "matrix-js-sdk";
import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { withTimeout } from "../../app/waiting/withTimeout.ts";

const LIMIT_WAIT_MS = 3000;

interface RefusedUpload {
  isVideo: boolean;
  size: number;
  limit: number;
}

/** The last file that was too large, until the user has read that. */
export const useRefusedUploadStore = create<{ refused?: RefusedUpload }>()(() => ({}));

let limit: number | undefined;
let answer: Promise<void> | undefined;
let patience: Promise<void> | undefined;

/** Tells the user when it is so. Where the server doesn't name its limit in time, the file passes. */
export async function exceedsUploadLimit(file: Blob): Promise<boolean> {
  // Once, however many files there are. One that passes wrongly is refused by the server.
  patience ??= withTimeout(learnUploadLimit(), LIMIT_WAIT_MS, "Reading the upload limit").catch(() => {});
  await patience;
  return exceedsKnownUploadLimit(file);
}

/** Asks the server once, and takes as long as that does. Never fails. */
export async function learnUploadLimit(): Promise<void> {
  const client = getClient();
  answer ??= client && askForLimit(client);
  await answer;
}

async function askForLimit(client: MatrixClient): Promise<void> {
  try {
    limit = (await client.getMediaConfig(true))["m.upload.size"];
  } catch {
    answer = undefined;
    patience = undefined;
  }
}

/** The same without asking the server. */
export function exceedsKnownUploadLimit({ size, type }: Blob): boolean {
  if (typeof limit !== "number" || size <= limit) return false;
  useRefusedUploadStore.setState({ refused: { isVideo: type.startsWith("video/"), size, limit } });
  return true;
}
