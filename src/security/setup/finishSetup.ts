import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { changeSetup, type SetupState } from "./setupStore.ts";
import { startOver } from "./startOver.ts";

/** Ends every way through the set-up that worked. */
export async function finishSetup(readyKind: SetupState["readyKind"]): Promise<void> {
  const session = useSessionStore.getState();
  const client = getClient();
  const status = client && (await checkBackupStatus(client));
  if (status?.checked) {
    if (!status.isTrusted) {
      // Another device has put a backup of its own in place meanwhile.
      startOver(status);
      return;
    }
    session.setBackupStatus(status);
  }
  session.setNeedsFirstTimeSetup(false);
  changeSetup({ readyKind, step: "ready", readyToLeave: true });
}
