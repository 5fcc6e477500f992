/*
 * Shows the name and picture kept for the signed-in user first, then loads them anew once the
 * client is ready. After that, a load follows whenever the app becomes visible or online again, or
 * when the user's own membership events carry a new name or picture. Both effects write through
 * the profile store and hand nothing back to the component that calls the hook.
 */
import { EventType, type MatrixEvent, RoomStateEvent } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { onVisibleOrOnline } from "../../app/waiting/onVisibleOrOnline.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";

/**
 * How long the events must pause before the request goes out. With events at 0, 300 and 900 ms,
 * the load starts at 1900 ms.
 */
const SETTLED_MS = 1000;

/** A new name or picture reaches every room on its own: the burst of events ends in one request. */
function changesOwnProfile(event: MatrixEvent, userId: string | null): boolean {
  // For a membership event the state key is the member it is about, so changes of other people end
  // here.
  if (event.getType() !== EventType.RoomMember || event.getStateKey() !== userId) return false;
  const now = event.getContent();
  const before = event.getPrevContent();
  return now.displayname !== before.displayname || now.avatar_url !== before.avatar_url;
}

/** Keeps the user's own name and picture current while they are signed in. */
export function useProfileRefresh(): void {
  // Known apart from clientReady, so the kept profile can be shown while the client is still
  // starting.
  const userId = useSessionStore((state) => state.userId);
  const clientReady = useSessionStore((state) => state.clientReady);

  useEffect(() => {
    if (userId) useProfileStore.getState().showKept(userId);
  }, [userId]);

  useEffect(() => {
    const client = getClient();
    if (!clientReady || !client) return;
    const refresh = () => void useProfileStore.getState().load(client.getSafeUserId());
    let timer: ReturnType<typeof setTimeout> | undefined;
    const onState = (event: MatrixEvent) => {
      if (!changesOwnProfile(event, client.getUserId())) return;
      // Each further event starts the wait again; clearing an undefined timer does nothing.
      clearTimeout(timer);
      timer = setTimeout(refresh, SETTLED_MS);
    };
    refresh();
    client.on(RoomStateEvent.Events, onState);
    const stopLooking = onVisibleOrOnline(refresh);
    // The timer goes too, or a load could still run for a client that this effect has let go.
    return () => {
      clearTimeout(timer);
      client.off(RoomStateEvent.Events, onState);
      stopLooking();
    };
  }, [clientReady]);
}
