import { useSessionStore } from "../../app/session/sessionStore.ts";
import { refreshBackupStatus } from "../backup/refreshBackupStatus.ts";
import { changeSetup, type SetupState } from "./setupStore.ts";

/** Ends every way through the set-up that worked. */
export async function finishSetup(readyKind: SetupState["readyKind"]): Promise<void> {
  useSessionStore.getState().setNeedsFirstTimeSetup(false);
  await refreshBackupStatus();
  changeSetup({ readyKind, step: "ready", readyToLeave: true });
}
