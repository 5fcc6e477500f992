import type { BackupStatus } from "../../app/session/backupStatus.ts";
import type { SetupStep } from "./setupStore.ts";

/** What they are doing changes the status, and a half-made code must not vanish from the screen. */
const UNDISTURBED: readonly SetupStep[] = ["auto", "create", "recovery-key"];
const WAYS_IN: readonly SetupStep[] = ["restore", "approval", "forgot"];

/** Where a new status of the key backup leads; nothing when the screen stays where it is. */
export function decideStep(status: BackupStatus, step: SetupStep): SetupStep | undefined {
  if (!status.checked || UNDISTURBED.includes(step)) return undefined;
  if (status.isTrusted || !status.needsSetup) return "ready";
  if (WAYS_IN.includes(step)) return undefined;
  return status.hasBackup ? "restore" : "auto";
}
