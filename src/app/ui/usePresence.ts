import { type User, UserEvent } from "matrix-js-sdk";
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

const presenceOf = (user: User): Presence => ({
  state: user.presence || "offline",
  statusMsg: user.presenceStatusMsg,
  lastActiveAgo: user.lastActiveAgo,
  currentlyActive: user.currentlyActive,
});

/** Follows whether somebody is online. Null while that isn't known. */
export function usePresence(userId: string | undefined): Presence | null {
  // Rows of the kept chat list are drawn before there is a client that knows its users.
  const clientReady = useSessionStore((state) => state.clientReady);
  const [, redraw] = useReducer((count: number) => count + 1, 0);

  useEffect(() => {
    const client = clientReady && userId ? getClient() : undefined;
    if (!client) return undefined;
    const update = (_event: unknown, user: User) => {
      if (user.userId === userId) redraw();
    };
    for (const event of PRESENCE_EVENTS) client.on(event, update);
    return () => {
      for (const event of PRESENCE_EVENTS) client.off(event, update);
    };
  }, [userId, clientReady]);

  const user = clientReady && userId ? getClient()?.getUser(userId) : null;
  return user ? presenceOf(user) : null;
}

/** Null for anything that says neither. */
export function isPresenceOnline(state: string | undefined): boolean | null {
  if (state === "online" || state === "unavailable") return true;
  return state === "offline" ? false : null;
}
