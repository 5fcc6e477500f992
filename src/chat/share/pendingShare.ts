import { tabStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { SHARE_INBOX } from "../../service-worker/protocol.ts";

/** Holds what the phone handed over until it is sent or refused, in case the page reloads meanwhile. */
export const PENDING_SHARE_KEY = "wyndlark-pending-share";

/** What the phone passes on when another app shares something. */
export interface NativeShare {
  files: { path: string; name: string; type: string }[];
  text?: string;
}

function isSharedFile(value: unknown): value is NativeShare["files"][number] {
  return isRecord(value) && [value.path, value.name, value.type].every((part) => typeof part === "string");
}

/** Empty where it is none. */
export function readNativeShare(share: unknown): NativeShare {
  if (!isRecord(share)) return { files: [] };
  return {
    files: Array.isArray(share.files) ? share.files.filter(isSharedFile) : [],
    text: typeof share.text === "string" ? share.text : undefined,
  };
}

let keptCount = 0;

export function keepPendingShare(share: NativeShare): void {
  keptCount += 1;
  tabStorage.writeJSON(PENDING_SHARE_KEY, share);
}

/** Answers how to clear the share that is pending now, and not one that has come since. */
export function holdPendingShare(): () => void {
  const held = keptCount;
  return () => {
    if (keptCount === held) clearPendingShare();
  };
}

export function clearPendingShare(): void {
  tabStorage.remove(PENDING_SHARE_KEY);
}

/** Hands a share that arrived before the page reloaded to the intake once more. Answers whether there was one. */
export async function replayPendingShare(receive: (share: NativeShare) => Promise<void>): Promise<boolean> {
  const share = readNativeShare(tabStorage.readJSON(PENDING_SHARE_KEY));
  if (share.files.length === 0 && !share.text) return false;
  await receive(share);
  return true;
}

/** Whoever signs in next is not offered what this user shared. */
export async function forgetWaitingShares(): Promise<void> {
  clearPendingShare();
  try {
    await caches.delete(SHARE_INBOX);
  } catch {
    // Without a cache there is no inbox.
  }
}
