/*
 * Shows a searchable list of people in an overlay and hands the chosen one to the caller. The
 * outer component keeps the overlay, while the inner one holds the query and filters the list anew
 * at each render. How a row looks is up to the caller, who gets the person and a ready callback.
 * Picking doesn't close the sheet: whoever owns the open state has to do that.
 */
import { Search } from "lucide-react";
import { Fragment, type ReactNode, useRef, useState } from "react";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { Overlay, OverlayTitle } from "../../app/ui/Overlay.tsx";
import { SearchField } from "../../app/ui/SearchField.tsx";
import { matchingPeople, type Person } from "../../model/people/person.ts";
import { translate } from "../../text/translate.ts";

/**
 * Choice keeps the caller's own type, so that the row and the pick handler get back the full
 * object and not just a Person.
 */
interface PickerProps<Choice extends Person> {
  onClose(): void;
  title: string;
  people: readonly Choice[];
  onPick(person: Choice): void;
  /** Usually a `PeoplePickerRow` that calls `pick` when pressed. */
  renderRow(person: Choice, pick: () => void): ReactNode;
  /**
   * Goes into the test ids of the sheet, its cancel button, its search field and its list, so two
   * pickers can be told apart.
   */
  testId: string;
}

/** Chooses one of a few people or agents. */
export function PeoplePickerSheet<Choice extends Person>({ open, ...picker }: PickerProps<Choice> & { open: boolean }) {
  return (
    <Overlay open={open} onClose={picker.onClose} title={picker.title} visibleTitle>
      <Picker {...picker} />
    </Overlay>
  );
}

/** Mounted anew with each opening, so that the search starts empty. */
function Picker<Choice extends Person>({ onClose, title, people, onPick, renderRow, testId }: PickerProps<Choice>) {
  const [query, setQuery] = useState("");
  const list = useRef<HTMLDivElement>(null);
  // Undefined until the first search, which leaves the list to its natural height.
  const [height, setHeight] = useState<number>();
  const found = matchingPeople(people, query);
  // The height is measured before React puts the filtered rows on the page, so it is that of the
  // full list. If this was 420 px, the basis stays 420 however few rows are left, though the list
  // can still shrink when the sheet has less room.
  function search(text: string): void {
    // The list keeps the room that it began with, or the field would jump at every key.
    setHeight((before) => before ?? list.current?.offsetHeight);
    setQuery(text);
  }
  return (
    <div className="flex max-h-[min(560px,80dvh)] min-h-0 shrink flex-col" data-testid={`picker-${testId}`}>
      <header className="step-head">
        <ActionButton onClick={onClose} data-testid={`button-cancel-picker-${testId}`}>
          {translate("widgets.people.cancel")}
        </ActionButton>
        <OverlayTitle className="cut">{title}</OverlayTitle>
      </header>
      <div className="px-4 pt-3 pb-2">
        <SearchField
          value={query}
          onChange={search}
          placeholder={translate("widgets.people.search")}
          data-testid={`input-search-${testId}`}
        />
      </div>
      <div
        ref={list}
        className="rows found min-h-30 flex-auto"
        style={{ flexBasis: height }}
        data-testid={`list-${testId}`}
      >
        {found.map((person) => (
          <Fragment key={person.userId}>{renderRow(person, () => onPick(person))}</Fragment>
        ))}
        {found.length === 0 && (
          <EmptyState
            icon={Search}
            title={translate("widgets.people.noResults", { query: query.trim() })}
            description={translate("widgets.people.noResultsHint")}
          />
        )}
      </div>
    </div>
  );
}
