import type { MatrixClient } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { requireClient } from "../../app/client/requireClient.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { checkBackupStatus } from "../backup/checkBackupStatus.ts";
import { fetchBackupInfo } from "../backup/fetchBackupInfo.ts";
import { isIdentityElsewhere } from "../backup/identityElsewhere.ts";
import { findWayIn, judgeKeys } from "../backup/judgeSignOut.ts";
import { readUsableBackupCode } from "../code/keptBackupCode.ts";
import { getSskStorageInfoAsync } from "../rememberedKey.ts";
import { readStoredSecrets } from "../secretStorage/secretStorage.ts";

const ASK_AGAIN_MS = 4000;

/** A backup that this device can open. */
export interface OpenBackup {
  kind: "open";
  /** This device has keys that it could not add to the backup. */
  behind: boolean;
  /** This device keeps the code that the app made, and it still opens the backup. */
  hasAppCode: boolean;
  hasPassword: boolean;
  remembered: boolean;
  /** Nobody may have what opens the backup, as far as this device knows. */
  isCodeLost: boolean;
}

type HistoryStatus =
  | { kind: "no-backup"; isIdentityElsewhere: boolean }
  | { kind: "not-loaded"; hasPassword: boolean; lockedOut: boolean }
  | OpenBackup;

/** Nothing until the server has answered: a failed look-up says nothing about the backup, and is made again. */
export function useHistoryStatus(): [status: HistoryStatus | undefined, askAgain: () => void] {
  const cryptoReady = useSessionStore((state) => state.cryptoReady);
  const backup = useSessionStore(({ backupStatus }) => `${backupStatus.version} ${backupStatus.isTrusted}`);
  const [round, setRound] = useState(0);
  const [answer, setAnswer] = useState<{ question: string; status: HistoryStatus }>();
  // An answer holds until the user asks again or the app learns of another backup.
  const question = `${round} ${backup}`;

  useEffect(() => {
    if (!cryptoReady) return undefined;
    let wanted = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    async function ask(): Promise<void> {
      try {
        const status = await lookUpHistory(requireClient());
        if (wanted) setAnswer({ question, status });
      } catch (error) {
        console.warn("[ChatHistory] Could not check the backup:", error);
        if (wanted) timer = setTimeout(ask, ASK_AGAIN_MS);
      }
    }
    void ask();
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [cryptoReady, question]);

  return [answer?.question === question ? answer.status : undefined, () => setRound((before) => before + 1)];
}

async function lookUpHistory(client: MatrixClient): Promise<HistoryStatus> {
  const { homeserver, setBackupStatus } = useSessionStore.getState();
  const userId = client.getSafeUserId();
  const backup = await checkBackupStatus(client);
  if (!backup.checked) throw new Error("The server didn't say whether there is a backup");
  setBackupStatus(backup);
  const info = await fetchBackupInfo(client);
  if (!info) return { kind: "no-backup", isIdentityElsewhere: await isIdentityElsewhere(client) };
  const { keys: codes, defaultKeyId } = await readStoredSecrets(client);
  const hasPassword = Boolean(defaultKeyId && codes.get(defaultKeyId)?.passphrase);
  const judged = judgeKeys(client, info);
  if (!backup.isTrusted) return { kind: "not-loaded", hasPassword, lockedOut: (await judged) === "locked-out" };

  const [keys, appCode, { hasSSK }, wayIn] = await Promise.all([
    judged,
    readUsableBackupCode(userId),
    getSskStorageInfoAsync(userId, homeserver),
    findWayIn(client, userId, info),
  ]);
  return {
    kind: "open",
    behind: keys !== "backed-up",
    hasAppCode: Boolean(appCode),
    hasPassword,
    remembered: hasSSK,
    isCodeLost: wayIn === "none",
  };
}
