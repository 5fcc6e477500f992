/*
 * Runs the search once typing has paused, and hands out an answer only for the term it belongs to.
 */
import { useEffect, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { type ContactSearchResult, searchContacts } from "./searchContacts.ts";

const TYPING_PAUSE_MS = 300;

/** The results for this very text; nothing while they are awaited. */
export function useContactSearch(term: string): readonly ContactSearchResult[] | undefined {
  const loaded = useContactsStore((state) => state.loaded);
  const [answer, setAnswer] = useState<{ term: string; results: ContactSearchResult[] }>();
  useEffect(() => {
    const client = getClient();
    // Waits for the contacts, since a search before that would miss them; `loaded` restarts the
    // effect.
    if (!loaded || !client) return undefined;
    let latest = true;
    const timer = setTimeout(async () => {
      const results = await searchContacts(client, term);
      if (latest) setAnswer({ term, results });
    }, TYPING_PAUSE_MS);
    return () => {
      // Clearing the timer doesn't stop a search that is already running, so its late answer is
      // dropped by this flag.
      latest = false;
      clearTimeout(timer);
    };
  }, [loaded, term]);
  return answer?.term === term ? answer.results : undefined;
}
