import { useSessionStore } from "../../app/session/sessionStore.ts";
import { allRooms, useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { sumUnreadCounts } from "../../rooms/list/sumUnreadCounts.ts";

export function useUnreadTotal(): number {
  return useRoomsStore((state) => sumUnreadCounts(allRooms(state)));
}

/** True when the user should look after the backup of their chat history. */
export function useBackupAttention(): boolean {
  return useSessionStore(({ backupStatus }) =>
    Boolean(backupStatus.checked && (!backupStatus.hasBackup || !backupStatus.isTrusted)),
  );
}

/** A count as a badge has room for it. */
export function badgeText(count: number): string {
  return count > 99 ? "99+" : String(count);
}
