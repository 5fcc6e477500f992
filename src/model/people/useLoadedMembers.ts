import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { onLineBack } from "../../app/client/onLineBack.ts";

/**
 * Until its members are loaded, a room knows only those who wrote lately: a view that names others would show their IDs.
 * Nothing is loaded without a room's ID.
 */
export function useLoadedMembers(roomId: string | undefined): void {
  useEffect(() => {
    const client = getClient();
    const room = client?.getRoom(roomId);
    if (!client || !room) return undefined;
    const load = () =>
      void room
        .loadMembersIfNeeded()
        .catch((error: unknown) => console.warn("[rooms] Couldn't load the members:", error));
    load();
    return onLineBack(load);
  }, [roomId]);
}
