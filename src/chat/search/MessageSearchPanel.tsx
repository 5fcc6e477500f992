/*
 * Shows a search field for one room, a counter with arrows, and the findings. Typing changes the
 * query, which useMessageSearch turns into results, and puts the selection back on the first. The
 * arrows only move the selection and scroll to it; choosing a finding is what makes the chat jump
 * to the message.
 */
import { ArrowDown, ArrowLeft, ArrowUp, Search, X } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { useMessageSearch } from "../../model/messages/search/useMessageSearch.ts";
import { translate } from "../../text/translate.ts";
import { SearchFindings } from "./SearchFindings.tsx";

interface MessageSearchPanelProps {
  roomId: string;
  onClose: () => void;
  onJumpToMessage: (eventId: string, threadId?: string) => void;
}

/** The dialog from which the search was opened takes the focus along when it has faded. */
const REFOCUS_MS = 350;

export function MessageSearchPanel({ roomId, onClose, onJumpToMessage }: MessageSearchPanelProps) {
  const [query, setQuery] = useState("");
  // Counts from zero. The header shows one more, but no more than there are results, so an empty
  // search reads 0/0.
  const [selected, setSelected] = useState(0);
  const field = useRef<HTMLInputElement>(null);
  const search = useMessageSearch(query, roomId);
  const count = search.results.length;
  // Also guards step, where a count of zero would make the index NaN.
  const cannotStep = count === 0 || search.loading;

  useEffect(() => {
    // The field is focused again only if the focus has fallen back to the body, so that a user who
    // has moved on to another control isn't pulled away.
    const timer = setTimeout(() => document.activeElement === document.body && field.current?.focus(), REFOCUS_MS);
    return () => clearTimeout(timer);
  }, []);

  function ask(text: string): void {
    setQuery(text);
    setSelected(0);
    // The clear button disappears along with the query, and the focus would be lost with it.
    field.current?.focus();
  }

  function step(by: number): void {
    // Wraps round at both ends. With 5 results, a step back from 0 gives (0 - 1 + 5) % 5 = 4, and
    // a step on from 4 gives 0. Without the added count, the step back would give -1.
    const index = (selected + by + count) % count;
    setSelected(index);
    // Relies on the findings being rendered with these IDs; if there is no such element, nothing
    // scrolls.
    document.getElementById(`message-search-hit-${index}`)?.scrollIntoView({ block: "nearest" });
  }

  return (
    <section className="message-search" aria-label={translate("widgets.search.label")}>
      <HeaderBar>
        <IconButton icon={ArrowLeft} label={translate("widgets.search.close")} onClick={onClose} />
        <div className="search">
          <Search className="icon s16" aria-hidden />
          <input
            ref={field}
            type="search"
            value={query}
            aria-label={translate("widgets.search.field")}
            placeholder={translate("widgets.search.placeholder")}
            autoFocus
            autoCapitalize="none"
            autoCorrect="off"
            onChange={(event) => ask(event.target.value)}
            onKeyDown={(event) => event.key === "Escape" && !event.nativeEvent.isComposing && onClose()}
          />
          {query && (
            <button
              type="button"
              className="clear"
              aria-label={translate("widgets.search.clear")}
              onClick={() => ask("")}
            >
              <X className="icon s16" aria-hidden />
            </button>
          )}
        </div>
        <span className="place" aria-live="polite">{`${Math.min(selected + 1, count)}/${count}`}</span>
        <IconButton
          icon={ArrowUp}
          label={translate("widgets.search.previous")}
          disabled={cannotStep}
          onClick={() => step(-1)}
        />
        <IconButton
          icon={ArrowDown}
          label={translate("widgets.search.next")}
          disabled={cannotStep}
          onClick={() => step(1)}
        />
      </HeaderBar>
      <SearchFindings
        search={search}
        query={query}
        selected={selected}
        onChoose={(hit, index) => {
          // Keeps the counter and the arrows in line with the finding that was chosen by hand.
          setSelected(index);
          onJumpToMessage(hit.eventId, hit.threadId);
        }}
      />
    </section>
  );
}
