/*
 * Renders one message search as its parent holds it: notes on its state, the hits found so far,
 * and a button for further ones. It keeps no state itself; a click on a row goes up through
 * onChoose, and retry and loadMore come with the search object. The notes don't exclude the hits,
 * so rows already found stay in view while more are loading or after an error. The empty state
 * appears just when there are no hits, no loading and no error.
 */
import { LoaderCircle, LockKeyhole, Search } from "lucide-react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import type { MessageSearchHit } from "../../model/messages/search/searchHits.ts";
import type { MessageSearch } from "../../model/messages/search/useMessageSearch.ts";
import { SearchHitRow } from "../../rooms/search/SearchHitRow.tsx";
import { translate } from "../../text/translate.ts";

interface SearchFindingsProps {
  search: MessageSearch;
  query: string;
  /**
   * Index into the results; a number that no row has, such as -1, marks none.
   */
  selected: number;
  onChoose: (hit: MessageSearchHit, index: number) => void;
}

export function SearchFindings({ search, query, selected, onChoose }: SearchFindingsProps) {
  const { results, loading, error } = search;
  // Chooses the wording of the empty state: three spaces count as nothing asked, while a word
  // without hits gets the text for no matches.
  const asked = query.trim() !== "";
  return (
    <div className="findings">
      {search.localOnly && (
        <p className="note">
          <LockKeyhole className="icon s14" aria-hidden />
          {translate("widgets.search.localOnly")}
        </p>
      )}
      {loading && (
        <p className="note" role="status">
          <LoaderCircle className="icon s14 spin" aria-hidden />
          {translate("widgets.search.searching")}
        </p>
      )}
      {error && (
        <p className="note" role="alert">
          <span>
            {error}{" "}
            <button type="button" onClick={search.retry}>
              {translate("widgets.search.retry")}
            </button>
          </span>
        </p>
      )}
      {results.length === 0 && !loading && !error && (
        <EmptyState
          icon={Search}
          title={translate(asked ? "widgets.search.noMatches" : "widgets.search.emptyTitle")}
          description={translate(asked ? "widgets.search.noMatchesHint" : "widgets.search.emptyHint")}
        />
      )}
      {results.map((hit, index) => (
        <SearchHitRow
          key={hit.eventId}
          hit={hit}
          query={query}
          index={index}
          selected={index === selected}
          onClick={() => onChoose(hit, index)}
        />
      ))}
      {search.hasMore && (
        <ActionButton className="my-3 shrink-0 self-center" disabled={loading} onClick={search.loadMore}>
          {translate("widgets.search.more")}
        </ActionButton>
      )}
    </div>
  );
}
