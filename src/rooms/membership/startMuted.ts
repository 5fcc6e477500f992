import { ClientEvent, KnownMembership, type MatrixClient, RoomEvent, SyncState } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { APP_CONFIG } from "../../app/config.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readRoomPreferences, STARTED_MUTED_KEY, writeRoomPreferences } from "../roomPreferences.ts";
import { setMuted } from "../setMuted.ts";

/** Mutes the configured rooms the first time the user is in them. Someone who unmutes one later keeps it so. */
async function applyStartMuted(client: MatrixClient, aliases = APP_CONFIG.startMuted): Promise<void> {
  for (const room of client.getRooms()) {
    const alias = room.getCanonicalAlias();
    if (room.getMyMembership() !== KnownMembership.Join || !alias || !aliases.includes(alias)) continue;
    if (readRoomPreferences(room)[STARTED_MUTED_KEY]) continue;
    await setMuted(client, room.roomId, true);
    await writeRoomPreferences(client, room, { [STARTED_MUTED_KEY]: true });
  }
}

export function useStartMuted(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = getClient();
    return clientReady && client ? watchJoins(client) : undefined;
  }, [clientReady]);
}

/**
 * Applies the rule at the start and after every join, each time when the server's answer has been read to its end:
 * before that the client lists neither a new room nor its latest preferences.
 */
function watchJoins(client: MatrixClient): () => void {
  let due = true;
  const onMembership = (_room: unknown, membership: string) => {
    if (membership === KnownMembership.Join) due = true;
  };
  const onSync = (state: SyncState | null) => {
    if (!due || state !== SyncState.Syncing) return;
    due = false;
    applyStartMuted(client).catch((error: unknown) => console.warn("[StartMuted] Couldn't mute:", error));
  };
  client.on(RoomEvent.MyMembership, onMembership);
  client.on(ClientEvent.Sync, onSync);
  onSync(client.getSyncState());
  return () => {
    client.off(RoomEvent.MyMembership, onMembership);
    client.off(ClientEvent.Sync, onSync);
  };
}
