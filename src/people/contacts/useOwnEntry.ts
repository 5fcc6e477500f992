/*
 * Builds the user's own contact entry from the session and profile stores.
 */
import { useMemo } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { type ContactEntry, readContactEntry } from "../../model/people/contactEntry.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";

/** The user, as they stand among their contacts. */
export function useOwnEntry(): ContactEntry {
  const userId = useSessionStore((state) => state.userId) ?? "";
  const displayName = useProfileStore((state) => state.displayName);
  const avatarUrl = useProfileStore((state) => state.avatarUrl);
  // The same object is returned until one of the three values changes, which keeps memos that
  // depend on it, such as the contact list's, from running again.
  return useMemo(() => readContactEntry(userId, displayName, avatarUrl), [userId, displayName, avatarUrl]);
}
