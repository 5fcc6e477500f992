import { Link2 } from "lucide-react";
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { HeaderBar } from "../../app/ui/HeaderBar.tsx";
import { IconButton } from "../../app/ui/IconButton.tsx";
import { SearchField } from "../../app/ui/SearchField.tsx";
import { translate } from "../../text/translate.ts";
import { ContactList, type KindFilter } from "./list/ContactList.tsx";
import { MyLinkSheet } from "./MyLinkSheet.tsx";
import { SearchResults } from "./search/SearchResults.tsx";

/** A menu that led here hands the focus back first. */
const FOCUS_DELAY_MS = 50;

/** The column of the user's contacts, and of the search for new ones. */
export function AppSidebar() {
  const [query, setQuery] = useState("");
  const [focused, setFocused] = useState(false);
  const [filter, setFilter] = useState<KindFilter>("all");
  const [linkOpen, setLinkOpen] = useState(false);
  const field = useRef<HTMLInputElement>(null);
  useAddressWishes(field, setQuery);

  const searching = query.trim() !== "";
  const myLink = translate("app.contacts.myLink");
  return (
    <div className="list contacts" data-testid="contacts-sidebar">
      <HeaderBar borderless>
        <h2>{translate("app.contacts.title")}</h2>
        <IconButton
          icon={Link2}
          label={myLink}
          title={myLink}
          className="accent push"
          onClick={() => setLinkOpen(true)}
        />
      </HeaderBar>
      <div className="search-row">
        <SearchField
          ref={field}
          value={query}
          aria-label={translate("app.contacts.search")}
          placeholder={translate(focused ? "app.contacts.searchFocused" : "app.contacts.search")}
          onChange={setQuery}
          onClear={() => setQuery("")}
          onFocus={() => setFocused(true)}
          onBlur={() => setFocused(false)}
          // The list must be there again before the browser looks for what comes next.
          onKeyDown={({ key }) => key === "Tab" && setFocused(false)}
        />
      </div>
      {searching && <SearchResults query={query} onInvited={() => setQuery("")} />}
      {!searching && focused && (
        <div className="contacts-help">
          <b>{translate("app.contacts.helpTitle")}</b>
          <p>{translate("app.contacts.helpBody")}</p>
        </div>
      )}
      {!searching && !focused && (
        <ContactList
          filter={filter}
          onFilter={setFilter}
          onFind={() => field.current?.focus()}
          onShareLink={() => setLinkOpen(true)}
        />
      )}
      <MyLinkSheet open={linkOpen} onClose={() => setLinkOpen(false)} />
    </div>
  );
}

/** "?search=" fills the field, once for each text; "?add=" puts the focus there. */
function useAddressWishes(field: RefObject<HTMLInputElement | null>, setQuery: (text: string) => void): void {
  const [wishes] = useSearchParams();
  const navigate = useNavigate();
  const search = wishes.get("search");
  const add = Boolean(wishes.get("add"));

  const taken = useRef<string>(undefined);
  useEffect(() => {
    if (!search || search === taken.current) return;
    taken.current = search;
    setQuery(search);
  }, [search, setQuery]);

  const startAdding = useEffectEvent(() => {
    field.current?.focus();
    void navigate("/contacts", { replace: true });
  });
  useEffect(() => {
    const timer = add ? setTimeout(() => startAdding(), FOCUS_DELAY_MS) : undefined;
    return () => clearTimeout(timer);
  }, [add]);
}
