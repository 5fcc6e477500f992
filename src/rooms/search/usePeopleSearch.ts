/*
 * Finds people for a term in two places: among the members of the user's rooms, and in the
 * server's directory. Members are matched on every render, while the directory is asked once
 * typing pauses. Its answer is stored with the question it belongs to, and the two lists are
 * joined with members first and nobody twice. A retry raises the attempt, which starts both
 * sources again.
 */
import type { MatrixClient } from "matrix-js-sdk";
import { useEffect, useState } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useSteadyOrder } from "../../app/ui/useSteadyOrder.ts";
import { useWithoutOthersAgents } from "../../model/agents/useWithoutOthersAgents.ts";
import { findUsers } from "../../model/people/findUsers.ts";
import { matchingPeople, type Person, readPerson, userIdOf } from "../../model/people/person.ts";
import { translate } from "../../text/translate.ts";
import { useKnownPeople } from "./useKnownPeople.ts";

const TYPING_PAUSE_MS = 300;
const DIRECTORY_LIMIT = 50;
const COMPLETE_USER_ID = /^@[^:]+:.+$/;

interface PeopleSearchResult {
  /** Those of the user's own rooms first, but nobody moves who is there already. */
  people: readonly Person[];
  loading: boolean;
  /** Empty when there is none. */
  error: string;
  retry(): void;
}

export function usePeopleSearch(query: string): PeopleSearchResult {
  const clientReady = useSessionStore((state) => state.clientReady);
  const client = clientReady ? getClient() : undefined;
  const [attempt, setAttempt] = useState(0);
  const known = useKnownPeople(attempt);
  const term = query.trim();
  // The attempt is part of it, so that a retry of the same term counts as a new question: "0 ann"
  // becomes "1 ann".
  const question = `${attempt} ${term}`;
  /** Without people when the directory didn't answer. */
  const [answer, setAnswer] = useState<{ question: string; people?: Person[] }>();

  useEffect(() => {
    if (!client || !term) return undefined;
    let wanted = true;
    const timer = setTimeout(async () => {
      // A failure leaves people undefined, which is not the same as an empty list: that one means
      // nobody was found.
      const people = await searchDirectory(client, term).catch(() => undefined);
      if (wanted) setAnswer({ question, people });
    }, TYPING_PAUSE_MS);
    // Clearing the timer stops a question not yet asked; the flag drops the answer to one already
    // on its way.
    return () => {
      wanted = false;
      clearTimeout(timer);
    };
  }, [client, term, question]);

  // An answer to an earlier term is passed over, so the search counts as loading until its own
  // arrives.
  const directory = answer?.question === question ? answer : undefined;
  const acquaintances = matchingPeople(known.people, term);
  const listed = new Set(acquaintances.map(({ userId }) => userId));
  const strangers = (directory?.people ?? []).filter(({ userId }) => !listed.has(userId));
  const membersError = known.failed ? translate("chats.search.membersFailed") : "";
  const people = useSteadyOrder(useWithoutOthersAgents([...acquaintances, ...strangers]), userIdOf, term);
  return {
    people,
    loading: known.loading || Boolean(term && !directory),
    error: directory && !directory.people ? translate("chats.search.directoryFailed") : membersError,
    // Both questions are asked again, whichever of them failed.
    retry: () => setAttempt((count) => count + 1),
  };
}

/** The directory doesn't list everybody; whoever is named in full is looked up by their profile. */
async function searchDirectory(client: MatrixClient, term: string): Promise<Person[]> {
  const users = await findUsers(client, term, DIRECTORY_LIMIT);
  const people = users.map((found) => readPerson(found.user_id, found.display_name, found.avatar_url));
  // No profile is asked for when the directory has already named this person. If the lookup fails,
  // what the directory found still stands.
  if (COMPLETE_USER_ID.test(term) && !people.some(({ userId }) => userId === term)) {
    const profile = await client.getProfileInfo(term).catch(() => undefined);
    if (profile) people.push(readPerson(term, profile.displayname, profile.avatar_url));
  }
  return people.filter(({ userId }) => userId !== client.getUserId());
}
