import { ClientEvent, EventType, type MatrixClient, type MatrixEvent } from "matrix-js-sdk";
import { useCallback, useMemo, useSyncExternalStore } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { writeKeptData } from "../../app/storage/keptUserData.ts";
import { isRecord } from "../../app/values/isRecord.ts";

export function readIgnoredUsers(content: unknown): string[] {
  return isRecord(content) && isRecord(content.ignored_users) ? Object.keys(content.ignored_users) : [];
}

/** Their messages are shown nowhere: they count for nothing either. */
export function isFromBlocked(client: MatrixClient, event: MatrixEvent): boolean {
  return client.isUserIgnored(event.getSender() ?? "");
}

/**
 * The homeserver leaves out what blocked people write, and never tells of it later. So the kept rooms have holes once
 * somebody is unblocked: the next start asks for them anew (`dropRoomsWithHoles.ts`).
 */
export function noteHolesAfterUnblocking(client: MatrixClient): void {
  client.on(ClientEvent.AccountData, (event, previous) => {
    if (event.getType() !== EventType.IgnoredUserList) return;
    const blocked = readIgnoredUsers(event.getContent());
    const isUnblocked = (userId: string) => !blocked.includes(userId);
    if (!readIgnoredUsers(previous?.getContent()).some(isUnblocked)) return;
    writeKeptData("roomsHaveHoles", client.getUserId(), true);
  });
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
