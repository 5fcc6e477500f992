import { withTimeout } from "../../../app/waiting/withTimeout.ts";
import type { RoomPreview } from "../../../model/rooms/chatListRoom.ts";
import { sealText, unsealText } from "../../../security/sealKey.ts";
import { readPreview } from "./readKeptChats.ts";

const SEAL_LIMIT_MS = 3000;

/** A preview that hasn't changed is the same object, and isn't sealed again. */
const seals = new WeakMap<RoomPreview, string>();

/** How the preview of an encrypted room is kept. Where it can't be sealed, only its time is. */
export async function sealPreview(userId: string, preview: RoomPreview): Promise<RoomPreview> {
  const sealed = preview.sealed ?? seals.get(preview) ?? (await sealPreviewWithTimeout(userId, preview));
  if (sealed) seals.set(preview, sealed);
  return { text: "", sender: "", timestamp: preview.timestamp, sealed: sealed ?? undefined };
}

/** Nothing for what was sealed with another key: the row is built anew in a moment anyway. */
export async function openPreview(userId: string, sealed: string): Promise<RoomPreview | undefined> {
  try {
    const preview = readPreview(JSON.parse((await unsealText(userId, sealed)) ?? "null"));
    if (preview) seals.set(preview, sealed);
    return preview;
  } catch {
    return undefined;
  }
}

function sealPreviewWithTimeout(userId: string, preview: RoomPreview): Promise<string | null> {
  return withTimeout(sealText(userId, JSON.stringify(preview)), SEAL_LIMIT_MS, "Sealing").catch(() => null);
}
