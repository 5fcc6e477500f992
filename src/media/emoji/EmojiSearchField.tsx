/*
 * A controlled search input: the text lives in the parent, and each change goes there through
 * onChange. Enter and the down arrow are handed on, so the parent can pick the first match or move
 * into the grid.
 */
import { Search, X } from "lucide-react";
import type { KeyboardEvent, RefObject } from "react";
import { translate } from "../../text/translate.ts";
import { isComposingKey } from "../composer/enterKey.ts";

interface EmojiSearchFieldProps {
  ref: RefObject<HTMLInputElement | null>;
  query: string;
  onChange(query: string): void;
  onEnter(): void;
  onArrowDown(): void;
}

export function EmojiSearchField({ ref, query, onChange, onEnter, onArrowDown }: EmojiSearchFieldProps) {
  function handleKey(event: KeyboardEvent): void {
    // Enter may just confirm a word in an input method, and must not pick an emoji then.
    if (isComposingKey(event.nativeEvent)) return;
    if (event.key === "Enter") onEnter();
    else if (event.key === "ArrowDown") onArrowDown();
    else if (event.key === "Escape" && query) onChange("");
    else return;
    // Reached only by a key that was used here. Escape in an empty field returns earlier and so
    // still gets to the elements around.
    event.preventDefault();
    event.stopPropagation();
  }

  function clear(): void {
    onChange("");
    // The clear button vanishes with the text, and the focus would be lost with it.
    ref.current?.focus();
  }

  return (
    <div className="search">
      <Search className="icon s16" aria-hidden />
      <input
        ref={ref}
        type="search"
        value={query}
        placeholder={translate("widgets.emoji.search")}
        aria-label={translate("widgets.emoji.search")}
        autoComplete="off"
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={handleKey}
        data-testid="emoji-search"
      />
      {query && (
        <button type="button" aria-label={translate("widgets.emoji.clearSearch")} onClick={clear}>
          <X className="icon s16" aria-hidden />
        </button>
      )}
    </div>
  );
}
