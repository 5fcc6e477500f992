import { KnownMembership, type MatrixClient, RoomEvent } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { whenRoomsLoaded } from "../../app/client/firstSync.ts";
import { APP_CONFIG } from "../../app/config.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { readRoomPreferences, STARTED_MUTED_KEY, writeRoomPreferences } from "../roomPreferences.ts";

/** Mutes the configured rooms the first time the user is in them. Someone who unmutes one later keeps it so. */
export async function applyStartMuted(client: MatrixClient, aliases = APP_CONFIG.startMuted): Promise<void> {
  for (const room of client.getRooms()) {
    const alias = room.getCanonicalAlias();
    if (room.getMyMembership() !== KnownMembership.Join || !alias || !aliases.includes(alias)) continue;
    if (readRoomPreferences(room)[STARTED_MUTED_KEY]) continue;
    await client.setRoomMutePushRule("global", room.roomId, true);
    await writeRoomPreferences(client, room, { [STARTED_MUTED_KEY]: true });
  }
}

export function useStartMuted(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = getClient();
    if (!clientReady || !client) return;
    const run = () =>
      void applyStartMuted(client).catch((error: unknown) => console.warn("[StartMuted] Couldn't mute:", error));
    const onMembership = (_room: unknown, membership: string) => {
      if (membership === KnownMembership.Join) run();
    };
    // A client that has just started knows no rooms yet, and no preferences: writing them then would lose some.
    void whenRoomsLoaded().then(run, () => undefined);
    client.on(RoomEvent.MyMembership, onMembership);
    return () => void client.off(RoomEvent.MyMembership, onMembership);
  }, [clientReady]);
}
