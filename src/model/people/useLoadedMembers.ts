import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";

/** Until its members are loaded, a room knows only those who wrote lately: a view that names others would show their IDs. */
export function useLoadedMembers(roomId: string): void {
  useEffect(() => {
    const room = getClient()?.getRoom(roomId);
    room?.loadMembersIfNeeded().catch((error: unknown) => console.warn("[rooms] Couldn't load the members:", error));
  }, [roomId]);
}
