/*
 * Shows what a search has found, in one of three states: waiting, nothing found, or a list of
 * rows. `useContactSearch` tells them apart by giving undefined, an empty array or results. The
 * rows are drawn only near the visible part, as in the contacts' column.
 */
import { Search } from "lucide-react";
import { useRef } from "react";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { EmptyState } from "../../../app/ui/EmptyState.tsx";
import { HEIGHTS, useSight } from "../../../app/ui/useSight.ts";
import { translate } from "../../../text/translate.ts";
import { SelfContactRow } from "../list/SelfContactRow.tsx";
import { SomeRows } from "../list/SomeRows.tsx";
import { Waiting } from "../Waiting.tsx";
import type { ContactSearchResult } from "./searchContacts.ts";
import { SearchResultRow } from "./SearchResultRow.tsx";
import { useContactSearch } from "./useContactSearch.ts";

export function SearchResults({ query, onInvited }: { query: string; onInvited(): void }) {
  // Spaces at the ends don't make a new term, so typing one starts no further search.
  const term = query.trim();
  const results = useContactSearch(term);
  // Undefined and an empty list both fall through here, and the markup below separates them.
  if (results?.length) return <ResultRows results={results} onInvited={onInvited} />;
  return (
    <div className="rows found">
      {results ? (
        <EmptyState
          icon={Search}
          title={translate("app.contacts.noResults", { query: term })}
          description={translate("app.contacts.noResultsHint")}
        />
      ) : (
        <Waiting />
      )}
    </div>
  );
}

/**
 * A component of its own, mounted only when there are rows, so the scrolling element exists from
 * its first commit on.
 */
function ResultRows({ results, onInvited }: { results: readonly ContactSearchResult[]; onInvited(): void }) {
  const me = useSessionStore((state) => state.userId);
  const scroller = useRef<HTMLDivElement>(null);
  const sight = useSight(scroller, 0);
  // The caption stands above the rows inside the scroller, hence the offset of one heading. The
  // user's own result gets the row that leads to their notes, as inviting oneself makes no sense.
  return (
    <div ref={scroller} className="rows" data-testid="contact-results">
      <h3 className="caption">{translate("app.contacts.results", { count: results.length })}</h3>
      <SomeRows entries={results} sight={sight} offset={HEIGHTS.heading}>
        {(result) =>
          result.userId === me ? <SelfContactRow /> : <SearchResultRow result={result} onInvited={onInvited} />
        }
      </SomeRows>
    </div>
  );
}
