import type { MatrixClient } from "matrix-js-sdk";
import { useEffect, useReducer } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { profileNameCacheFor, requestProfileName } from "../../app/client/memberNames.ts";
import { useWithoutOthersAgents } from "../../model/agents/useWithoutOthersAgents.ts";
import { type Contact, useContactsStore } from "../../model/people/contactsStore.ts";
import { matchingPeople, type Person, readPerson } from "../../model/people/person.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";

interface DmContact extends Person {
  /** Otherwise `name` is the short ID. */
  named: boolean;
  lastActive: number;
}

/** Those with whom the user has a direct chat, newest activity first. */
export function useDmContacts(query: string): DmContact[] {
  const rows = useRoomsStore((state) => state.rooms);
  const [, readAgain] = useReducer((count: number) => count + 1, 0);
  const client = getClient();
  const known = useContactsStore((state) => state.contacts);
  const contacts = useWithoutOthersAgents([...known.values()])
    .map((contact) => ({ ...withProfileName(client, contact), lastActive: rows[contact.roomId]?.lastActivity ?? 0 }))
    .toSorted((one, other) => other.lastActive - one.lastActive);

  useEffect(() => {
    if (!client) return;
    const { names } = profileNameCacheFor(client);
    for (const { userId } of contacts.filter(({ userId, named }) => !named && !names.has(userId))) {
      void requestProfileName(client, userId).then(() => names.has(userId) && readAgain());
    }
  });

  return matchingPeople(contacts, query);
}

function withProfileName(client: MatrixClient | undefined, { userId, displayName, avatarUrl }: Contact) {
  const names = [displayName, client && profileNameCacheFor(client).names.get(userId)];
  const name = names.find((name) => name && name !== userId);
  return { ...readPerson(userId, name, avatarUrl), named: Boolean(name) };
}
