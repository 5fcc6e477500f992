import { forgetKeptHistory } from "../../../chat/history/keptHistory.ts";
import { clearKeptMedia, deleteMediaDb } from "../../../media/cache/keptMedia.ts";
import { backupCodeKeys } from "../../../security/code/backupCodeNames.ts";
import { deleteMatrixDatabases } from "../../client/wipeDatabases.ts";
import { isRecord } from "../../isRecord.ts";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { forgetKeptThreads } from "../../stores/keptThreads.ts";
import { forgetKeptUserData } from "../../stores/keptUserData.ts";
import { forgetWaitingShares } from "../../stores/share/pendingShare.ts";
import { clearDraftsAndOutbox } from "../../stores/unsent/unsentRecords.ts";
import { clearUnsentAttachments } from "../../stores/unsentAttachments.ts";
import { setDeviceCleanupGate, signedInUserId } from "./deviceGate.ts";
import { forgetPendingLinks } from "../signIn/pendingLinks.ts";
import { useSessionStore } from "../sessionStore.ts";

const CLEANUP_KEY = "wyndlark_pending_device_cleanup";

/** Lies in local storage for as long as a user's data may still be on the device. */
interface CleanupMark {
  user: string | null;
  /** The server ended the session: the backup code may be the user's only way back to their history. */
  keepBackupCode?: boolean;
}

function readMark(): CleanupMark | undefined {
  const mark = deviceStorage.readJSON(CLEANUP_KEY);
  if (!isRecord(mark)) return undefined;
  return { user: typeof mark.user === "string" ? mark.user : null, keepBackupCode: mark.keepBackupCode === true };
}

export const removeCleanupMark = (): void => deviceStorage.remove(CLEANUP_KEY);

/**
 * Removes what a signed-out user leaves on the device, except the client's own databases: those have to be closed first.
 * Answers whether all of it is gone. The mark stays, so that the next start finishes what a dying page leaves undone.
 */
export async function clearDeviceData({ user, keepBackupCode }: CleanupMark): Promise<boolean> {
  deviceStorage.writeJSON(CLEANUP_KEY, { user, keepBackupCode });
  // What would lead the next user to this one's chats and files comes first: the next start leaves it alone, since
  // by then it can be the new user's.
  forgetPendingLinks();
  await forgetWaitingShares();

  await deleteMediaDb();
  clearDraftsAndOutbox();
  clearUnsentAttachments();
  await forgetKeptHistory(user);
  forgetKeptThreads(user ?? undefined);
  return await forgetKeptUserData(user, { keepBackupCode });
}

/** Clears what an earlier ending left, around whoever has signed in since: that is asked anew after every wait. */
async function finishDeviceCleanup({ user, keepBackupCode }: CleanupMark): Promise<void> {
  const isGone = () => user !== signedInUserId();
  let finished = true;

  if (isGone()) await forgetKeptHistory(user);
  if (isGone()) {
    forgetKeptThreads(user ?? undefined);
    finished = await forgetKeptUserData(user, { keepBackupCode });
  }
  await clearKeptMedia(() => !signedInUserId());
  if (!signedInUserId()) {
    clearDraftsAndOutbox();
    clearUnsentAttachments();
    await deleteMatrixDatabases({ savedChats: true });
  }
  if (finished) removeCleanupMark();
}

/** At the start of the page, before anybody can sign in: finishes a clearing that was cut short. */
export function resumeDeviceCleanup(): void {
  const mark = readMark();
  if (mark) setDeviceCleanupGate(finishDeviceCleanup(mark));
  useSessionStore.subscribe(({ userId }, { userId: previous }) => {
    if (userId && userId !== previous) forgetOthersBackupCode(userId);
  });
}

/** A backup code waits for its user to come back, but only until the device is somebody else's. */
function forgetOthersBackupCode(userId: string): void {
  const prefix = backupCodeKeys("").code;
  for (const key of deviceStorage.keys()) {
    if (key.startsWith(prefix) && key !== prefix + userId) void forgetKeptUserData(key.slice(prefix.length));
  }
}
