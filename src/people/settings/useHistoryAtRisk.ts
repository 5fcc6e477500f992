import { useEffect, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isKeyBackupComplete } from "../../security/backup/waitForKeyBackupFlush.ts";

/** Whether a sign-out would take messages along that maybe nothing else can read. */
export function useHistoryAtRisk(): boolean {
  const { checked, hasBackup, isTrusted } = useSessionStore((state) => state.backupStatus);
  const [keysOnlyHere, setKeysOnlyHere] = useState(false);
  useEffect(() => {
    const client = getClient();
    // A device that can't open the account's backup doesn't add to it either.
    if (client && !isTrusted) void isKeyBackupComplete(client).then((complete) => setKeysOnlyHere(complete === false));
  }, [isTrusted]);
  return checked === true && (!hasBackup || (!isTrusted && keysOnlyHere));
}
