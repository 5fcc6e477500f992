import { useSessionStore } from "../../app/session/sessionStore.ts";
import { tabStorage } from "../../app/storage/quietStorage.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { keptFiles, makeWaitingFile } from "../../model/unsent/keptFiles.ts";
import { onRecordElsewhere } from "../../model/unsent/unsentRecords.ts";
import { SHARE_INBOX } from "../../service-worker/protocol.ts";

/** Holds what the phone handed over until it has been read, is sent or refused, in case the page reloads meanwhile. */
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

/** In place of a draft's ID: what was read of a share waits among the files of drafts, the text as the first. */
const SHARE = "share";

const userId = () => useSessionStore.getState().userId ?? "";
const onDevice = () => keptFiles(userId(), SHARE);

/** Goes up with each share that comes or goes. */
let changes = 0;

export function keepPendingShare(share: NativeShare): void {
  changes += 1;
  tabStorage.writeJSON(PENDING_SHARE_KEY, share);
}

/** From then on it also outlasts the app, until it is sent or refused. */
export function keepReadShare({ files, text }: { files: readonly File[]; text: string }): void {
  changes += 1;
  const own = changes;
  const kept = onDevice();
  kept.forget(kept.ids());
  for (const file of [new File([text], ""), ...files]) {
    void kept.add(makeWaitingFile(file).id, Promise.resolve(file), () => changes === own);
  }
}

export async function readKeptShare(): Promise<{ files: File[]; text: string } | undefined> {
  const [text, ...files] = (await onDevice().read()).map(({ file }) => file);
  return text && { files, text: await text.text() };
}

/** Another tab has sent or refused the share that waits, or got a new one. */
export function onShareElsewhere(changed: () => void): void {
  onRecordElsewhere("wyndlark_waiting_files", (draft) => draft === `${userId()}:${SHARE}` && changed());
}

/** Answers how to clear the share that is pending now, and not one that has come since. */
export function holdPendingShare(): () => void {
  const held = changes;
  return () => {
    if (changes === held) clearPendingShare();
  };
}

export function clearPendingShare(): void {
  changes += 1;
  const kept = onDevice();
  kept.forget(kept.ids());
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
