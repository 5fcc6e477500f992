/*
 * Judges by ID and name whether a contact is an agent; a name that merely repeats the ID is passed
 * on as missing.
 */
import { guessIdentity } from "../../agents/identity/guessIdentity.ts";
import type { ContactEntry } from "../../rooms/direct/contactEntry.ts";

export function isAgent({ userId, displayName }: ContactEntry): boolean {
  return guessIdentity(userId, displayName === userId ? undefined : displayName).kind === "agent";
}
