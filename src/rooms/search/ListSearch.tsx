/*
 * Holds the search field above the chat list and the results that take the list's place. The
 * caller owns the query: undefined means no search, while an empty string is a search with nothing
 * typed yet. Focus starts one; the arrow, the clear button and Escape end it. The results' code is
 * fetched apart, and only its props type is imported here directly, which costs nothing at run
 * time.
 */
import { ArrowLeft } from "lucide-react";
import type { KeyboardEvent } from "react";
import { useCloseOnBack } from "../../app/native/useCloseOnBack.ts";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { SearchField } from "../../app/ui/SearchField.tsx";
import { lazyModule } from "../../app/waiting/lazyModule.ts";
import { translate } from "../../text/translate.ts";
import type { GlobalSearchResultsProps } from "./GlobalSearchResults.tsx";
import { SearchFailure } from "./SearchFailure.tsx";

const useResults = lazyModule(() => import("./GlobalSearchResults.tsx"));

interface ListSearchFieldProps {
  /** None while the list shows its chats. */
  query: string | undefined;
  /**
   * Gets undefined when the search is left.
   */
  onChange(query: string | undefined): void;
}

export function ListSearchField({ query, onChange }: ListSearchFieldProps) {
  const searching = query !== undefined;
  const leave = () => onChange(undefined);
  useCloseOnBack(searching, leave);

  function leaveByKey({ key, nativeEvent, currentTarget }: KeyboardEvent<HTMLInputElement>): void {
    // The way to the chats leads through this field, and the search would have taken their place.
    if (key === "Tab" && !query) leave();
    // While an input method is composing, Escape belongs to it and must not end the search.
    if (key !== "Escape" || nativeEvent.isComposing) return;
    // Without this the field would keep the focus, and a further click into it would start no new
    // search, as that hangs on the focus event.
    currentTarget.blur();
    leave();
  }

  return (
    <div className="search-row">
      {searching && <IconButton icon={ArrowLeft} label={translate("chats.backToChats")} onClick={leave} />}
      <SearchField
        value={query ?? ""}
        placeholder={translate("chats.list.search")}
        aria-label={translate("chats.list.searchLabel")}
        onFocus={() => onChange(query ?? "")}
        onChange={onChange}
        onKeyDown={leaveByKey}
        onClear={leave}
      />
    </div>
  );
}

/** Loaded on first use. */
export function ListSearchResults(props: GlobalSearchResultsProps) {
  // Until the module is there the error is empty, so nothing is drawn in its place.
  const { loaded, failed, retry } = useResults();
  if (loaded) return <loaded.GlobalSearchResults {...props} />;
  return (
    <div className="rows found">
      <SearchFailure
        error={failed ? translate("shared.errors.searchFailed") : ""}
        retry={retry}
        retryLabel={translate("chats.search.retryMessages")}
      />
    </div>
  );
}
