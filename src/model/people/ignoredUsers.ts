import { ClientEvent, EventType, type MatrixEvent } from "matrix-js-sdk";
import { useCallback, useMemo, useSyncExternalStore } from "react";
import { changeAccountData } from "../../app/client/changeAccountData.ts";
import { getClient } from "../../app/client/clientState.ts";
import { waitForInitialSync } from "../../app/client/waitForInitialSync.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { isRecord } from "../../app/values/isRecord.ts";

function readIgnoredUsers(content: unknown): string[] {
  return isRecord(content) && isRecord(content.ignored_users) ? Object.keys(content.ignored_users) : [];
}

/** Whom the user has blocked. */
export function useIgnoredUsers(): readonly string[] {
  const client = useSessionStore((state) => state.clientReady) ? getClient() : undefined;
  const follow = useCallback(
    (changed: () => void) => {
      client?.on(ClientEvent.AccountData, changed);
      return () => void client?.off(ClientEvent.AccountData, changed);
    },
    [client],
  );
  const record: MatrixEvent | undefined = useSyncExternalStore(follow, () =>
    client?.getAccountData(EventType.IgnoredUserList),
  );
  return useMemo(() => readIgnoredUsers(record?.getContent()), [record]);
}

export function useIsUserIgnored(userId: string | undefined): boolean {
  return useIgnoredUsers().includes(userId ?? "");
}

/** Blocks or unblocks one person. The list is written whole, so it must be the server's: the kept copy may lack names. */
export async function setUserIgnored(userId: string, ignored: boolean): Promise<void> {
  const client = getClient();
  if (!client) throw new Error("Not signed in");
  await waitForInitialSync(client);
  await changeAccountData(client, EventType.IgnoredUserList, (content) => {
    const blocked = readIgnoredUsers(content);
    if (blocked.includes(userId) === ignored) return undefined;
    const next = ignored ? [...blocked, userId] : blocked.filter((other) => other !== userId);
    return { ignored_users: Object.fromEntries(next.map((id) => [id, {}])) };
  });
}
