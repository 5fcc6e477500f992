/*
 * Joins the contacts, their profile names and the activity of their rooms into one list of people.
 * Rows are built afresh at each render from the stores and the profile queries, sorted, and handed
 * to useSteadyOrder last, which keyed by user ID settles the order that callers see.
 */
import { useQueries } from "@tanstack/react-query";
import { answers } from "../../app/client/answers.ts";
import { getClient } from "../../app/client/clientState.ts";
import { useSteadyOrder } from "../../app/ui/useSteadyOrder.ts";
import { useWithoutOthersAgents } from "../../model/agents/useWithoutOthersAgents.ts";
import { useContactsStore } from "../../model/people/contactsStore.ts";
import { type Person, readPerson, userIdOf } from "../../model/people/person.ts";
import { profileOf } from "../../model/people/profileOf.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { chatWith } from "./chatWith.ts";

interface DmContact extends Person {
  lastActive: number;
}

/** Those with whom the user has a direct chat: newest activity first, as of when the list was opened. */
export function useDmContacts(): DmContact[] {
  const rows = useRoomsStore((state) => state.rooms);
  const known = useContactsStore((state) => state.contacts);
  const contacts = useWithoutOthersAgents([...known.values()]);
  // A display name equal to the user ID means no name is known, so only these contacts cost a
  // profile query.
  const nameless = contacts.filter(({ userId, displayName }) => displayName === userId);
  const profiles = useQueries({ queries: nameless.map(({ userId }) => profileOf(userId)) }, answers);
  // Query results come in the order of nameless, so the place pairs each with its user. One still
  // loading gives undefined, and the row falls back to displayName.
  const names = new Map(nameless.map(({ userId }, place) => [userId, profiles[place]?.data?.name]));
  const client = getClient();
  const people = contacts.map(({ userId, displayName, avatarUrl }) => {
    // Without a client, a chat or a row in the store the activity is 0, which sorts the person
    // last.
    const chat = client && chatWith(client, userId);
    return {
      ...readPerson(userId, names.get(userId) || displayName, avatarUrl),
      lastActive: (chat && rows[chat.roomId]?.lastActivity) ?? 0,
    };
  });
  const latestFirst = people.toSorted((one, other) => other.lastActive - one.lastActive);
  return useSteadyOrder(latestFirst, userIdOf);
}
