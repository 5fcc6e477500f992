import { useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { waitForKeyBackupFlush } from "../backup/waitForKeyBackupFlush.ts";
import { snoozeBackupOffer } from "../code/backupCode.ts";
import { noteCode } from "../code/codeNote.ts";
import { keepCode, type KeepOutcome, type WayToKeep } from "./keepCode.ts";

const KEPT_DAYS = 30;
const BACKUP_WAIT_MS = 20_000;

export interface CodeKeeping extends KeepOutcome {
  /** Everything that the code will open is in the backup by now. */
  backedUp: boolean;
  keep(way: WayToKeep): Promise<void>;
}

/** What a view needs that helps its user keep the backup code. */
export function useCodeKeeping(code: string | null): CodeKeeping {
  const [outcome, setOutcome] = useState<KeepOutcome>({});
  const [backedUp, setBackedUp] = useState(false);

  async function keep(way: WayToKeep): Promise<void> {
    if (!code) return;
    const kept = await keepCode(way, code);
    setOutcome(kept);
    if (!kept.note) return;
    // The code may still get lost, so it isn't marked as saved: it will be offered again.
    snoozeBackupOffer(useSessionStore.getState().userId ?? "", KEPT_DAYS);
    const client = getClient();
    if (!client) return;
    // The phone's passwords outlast the phone.
    if (way === "save" && !kept.uncertain) void noteCode(client, true);
    setBackedUp(await waitForKeyBackupFlush(client, BACKUP_WAIT_MS));
  }

  return { ...outcome, backedUp, keep };
}
