/*
 * Asks the profile store to load the user's own profile once there is a user ID and the client is
 * ready, and again when one of them changes.
 */
import { useEffect } from "react";
import { useLocation } from "react-router";
import { isDevOrPreviewHost } from "../../app/isDevOrPreviewHost.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";

/** Loads the own profile for the settings, which have to know when that fails. */
export function useLoadOwnProfile(): void {
  const userId = useSessionStore((state) => state.userId);
  const clientReady = useSessionStore((state) => state.clientReady);
  const query = new URLSearchParams(useLocation().search);
  // The query can force a failure only on development and preview hosts.
  const forceError = query.get("force-profile-error") === "1" && isDevOrPreviewHost();
  useEffect(() => {
    if (userId && clientReady) void useProfileStore.getState().load(userId, { forceError });
  }, [userId, clientReady, forceError]);
}
