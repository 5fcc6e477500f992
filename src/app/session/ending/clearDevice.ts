import { deleteMatrixDatabases } from "../../client/wipeDatabases.ts";
import { deviceStorage } from "../../storage/quietStorage.ts";
import { isRecord } from "../../values/isRecord.ts";
import { type ClearingStep, type Leaving, loadSessionSteps } from "../sessionSteps.ts";
import { setDeviceCleanupGate, signedInUserId } from "./deviceGate.ts";

const CLEANUP_KEY = "wyndlark_pending_device_cleanup";

/** Lies in local storage for as long as a user's data may still be on the device. */
interface CleanupMark {
  user: string | null;
  keepBackupCode: boolean;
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
export function clearDeviceData({ user, keepBackupCode }: CleanupMark): Promise<boolean> {
  deviceStorage.writeJSON(CLEANUP_KEY, { user, keepBackupCode });
  return runClearing({ userId: user, keepBackupCode, resumed: false });
}

/** At the start of the page, before anybody can sign in: finishes a clearing that was cut short. */
export function resumeDeviceCleanup(): void {
  const mark = readMark();
  if (mark) setDeviceCleanupGate(finishDeviceCleanup(mark));
}

async function finishDeviceCleanup({ user, keepBackupCode }: CleanupMark): Promise<void> {
  const finished = await runClearing({ userId: user, keepBackupCode, resumed: true });
  if (!signedInUserId()) await deleteMatrixDatabases({ savedChats: true });
  if (finished) removeCleanupMark();
}

async function runClearing(leaving: Leaving): Promise<boolean> {
  let finished = true;
  for (const step of (await loadSessionSteps()).clearing) {
    if (leaving.resumed && !mayResume(step, leaving)) continue;
    try {
      if ((await step.clear(leaving)) === false) finished = false;
    } catch (error) {
      console.error(`[Logout] Clearing ${step.what} failed; the next start tries again:`, error);
      finished = false;
    }
  }
  return finished;
}

/** A resumed clearing goes around whoever has signed in since: that is asked anew before every step. */
function mayResume({ of }: ClearingStep, { userId }: Leaving): boolean {
  if (of === "user") return userId !== signedInUserId();
  return of === "device" && !signedInUserId();
}
