/*
 * Finds people for a typed text or an add link. Contacts and the server's directory are searched
 * by the bare name, and at most one profile is looked up for an ID that neither has listed. The
 * results are then merged by user ID and sorted by name.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { ownServerName, parseAddLink } from "../../../app/links/links.ts";
import { type ContactEntry, readContactEntry } from "../../../model/people/contactEntry.ts";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { findUsers } from "../../../model/people/findUsers.ts";
import { sortedByName } from "../contactOrder.ts";
import { loadContactProfile } from "../contactProfile.ts";

const DIRECTORY_LIMIT = 20;
const FULL_ID = /^@[a-z\d._=/-]+:[a-z\d.-]+\.[a-z]{2,}$/i;

export interface ContactSearchResult extends ContactEntry {
  /** For an ID that could not be confirmed: there is no such account, or its server doesn't answer. */
  unverifiedReason?: "404" | "502";
}

/** Asks the directory and the user's contacts, then the profile of somebody whom neither lists. Never fails. */
export async function searchContacts(client: MatrixClient, query: string): Promise<ContactSearchResult[]> {
  const serverName = ownServerName(client.getSafeUserId());
  const linked = parseAddLink(query, serverName);
  const term = linked ?? query.trim();
  const name = term.replace(/^@/, "").replace(/:.*/s, "");

  const directory = await searchDirectory(client, name);
  const listed = [...matchingContacts(name), ...directory];
  const unlisted: ContactSearchResult[] = [];
  if (linked || FULL_ID.test(term)) {
    // Case is ignored, so an ID typed with capitals isn't looked up beside its listed twin.
    if (!listed.some(({ userId }) => userId.toLowerCase() === term.toLowerCase())) {
      unlisted.push(await lookUp(term));
    }
  } else if (name && listed.length === 0) {
    unlisted.push(await lookUp(`@${name.toLowerCase()}:${serverName}`));
  }
  // The last entry for an ID wins in the map, so the directory's version replaces the stored
  // contact's.
  return sortedByName(new Map([...unlisted, ...listed].map((result) => [result.userId, result])).values());
}

async function searchDirectory(client: MatrixClient, term: string): Promise<ContactEntry[]> {
  try {
    const users = await findUsers(client, term, DIRECTORY_LIMIT);
    return users.map((user) => readContactEntry(user.user_id, user.display_name, user.avatar_url));
  } catch (error) {
    console.warn("[ContactSearch] Directory search failed; continuing with local/profile lookup:", error);
    // An empty list lets the search go on with the contacts and the profile lookup.
    return [];
  }
}

function matchingContacts(name: string): ContactEntry[] {
  const wanted = name.toLowerCase();
  return [...useContactsStore.getState().contacts.values()].filter(({ userId, displayName }) =>
    [userId, displayName].some((text) => text.toLowerCase().includes(wanted)),
  );
}

async function lookUp(userId: string): Promise<ContactSearchResult> {
  const { profile, failure } = await loadContactProfile(userId);
  // A refusal counts as "no such account", any other failure as a server out of reach; the result
  // keeps its profile fields in both cases.
  return failure ? { ...profile, unverifiedReason: isRefusal(failure) ? "404" : "502" } : profile;
}
