import { type MatrixClient, type User, UserEvent } from "matrix-js-sdk";
import { useEffect, useReducer } from "react";
import { getClient } from "../client/clientState.ts";
import { useSessionStore } from "../session/sessionStore.ts";

interface Presence {
  state: string;
  statusMsg?: string;
  lastActiveAgo?: number;
  currentlyActive?: boolean;
}

const PRESENCE_EVENTS = [UserEvent.Presence, UserEvent.CurrentlyActive, UserEvent.LastPresenceTs] as const;

export function presenceOf(user: User, now = Date.now()): Presence {
  // As of now, not of when the server said it. It may never have.
  const lastActiveAgo = user.lastPresenceTs ? now - user.getLastActiveTs() : Number.NaN;
  return {
    state: user.presence || "offline",
    statusMsg: user.presenceStatusMsg,
    lastActiveAgo: Number.isFinite(lastActiveAgo) ? lastActiveAgo : undefined,
    currentlyActive: user.currentlyActive,
  };
}

/** Calls back at every word of somebody's presence; the answer ends that. */
export function onPresence(client: MatrixClient, userId: string, changed: () => void): () => void {
  const listener = (_event: unknown, user: User) => {
    if (user.userId === userId) changed();
  };
  for (const event of PRESENCE_EVENTS) client.on(event, listener);
  return () => {
    for (const event of PRESENCE_EVENTS) client.off(event, listener);
  };
}

/** Follows whether somebody is online. Null while that isn't known. */
export function usePresence(userId: string | undefined): Presence | null {
  // Rows of the kept chat list are drawn before there is a client that knows its users.
  const clientReady = useSessionStore((state) => state.clientReady);
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    const client = clientReady ? getClient() : undefined;
    return client && userId ? onPresence(client, userId, redraw) : undefined;
  }, [userId, clientReady]);

  const user = clientReady && userId ? getClient()?.getUser(userId) : null;
  return user ? presenceOf(user) : null;
}

/** Null for anything that says neither. */
export function isPresenceOnline(state: string | undefined): boolean | null {
  if (state === "online" || state === "unavailable") return true;
  return state === "offline" ? false : null;
}
