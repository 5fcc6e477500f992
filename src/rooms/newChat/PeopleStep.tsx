/*
 * Lists the contacts to pick from, with the picked ones as chips above the search field. The query
 * and the picks belong to the parent, and this step only reports changes. Without a query the
 * contacts come in two sections, the first few in their given order and the others by name; with
 * one, the matches form a single list.
 */
import { Check, UsersRound, X } from "lucide-react";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { guardPresses } from "../../app/ui/guardPresses.ts";
import { SearchField } from "../../app/ui/SearchField.tsx";
import { useSteadyOrder } from "../../app/ui/useSteadyOrder.ts";
import { matchingPeople, type Person, userIdOf } from "../../model/people/person.ts";
import { PersonFace, PersonLine } from "../../model/people/PersonLine.tsx";
import { translate } from "../../text/translate.ts";
import { useDmContacts } from "../direct/useDmContacts.ts";

/**
 * With five contacts, the first three stand in the upper section and two in the lower. With three
 * or fewer, the lower one is empty and loses its heading.
 */
const FREQUENT_COUNT = 3;

interface PeopleStepProps {
  query: string;
  picked: readonly Person[];
  onQuery(query: string): void;
  onPicked(people: readonly Person[]): void;
  onContacts(): void;
}

export function PeopleStep({ query, picked, onQuery, onPicked, onContacts }: PeopleStepProps) {
  const contacts = useDmContacts();
  // Needed without a query too, since its length decides whether the empty state shows.
  const found = matchingPeople(contacts, query);
  // toSorted gives a new array. Sorting in place would disturb the order of the contacts, from
  // which the upper section takes its first three.
  const others = useSteadyOrder(
    contacts.slice(FREQUENT_COUNT).toSorted((one, other) => one.name.localeCompare(other.name)),
    userIdOf,
  );
  // Compares ids and not objects, as a pick held by the parent needn't be the same object as the
  // contact in the current list.
  const isPicked = (person: Person) => picked.some(({ userId }) => userId === person.userId);
  // Gives the parent a new array and leaves the old one alone. A new pick goes to the end: with
  // Ann and Bo picked, pressing Ann twice leaves Bo, Ann. The chips and the group's invitations
  // follow this order.
  const toggle = (person: Person) =>
    onPicked(isPicked(person) ? picked.filter(({ userId }) => userId !== person.userId) : [...picked, person]);

  const section = (people: readonly Person[], heading?: string) => (
    <>
      {heading && people.length > 0 && <h3 className="caption">{heading}</h3>}
      {people.map((person) => (
        <button
          key={person.userId}
          type="button"
          className="person-row"
          aria-pressed={isPicked(person)}
          onClick={() => toggle(person)}
          data-testid={`select-person-${person.userId}`}
        >
          <i className="tick-circle">
            <Check className="icon s14" aria-hidden />
          </i>
          <PersonLine person={person} presence />
        </button>
      ))}
    </>
  );

  // The chips don't depend on the query, so somebody whose row the search hides can still be
  // removed.
  return (
    <>
      {picked.length > 0 && (
        <div className="picked" role="group" aria-label={translate("chats.newChat.selected")} {...guardPresses("", 1)}>
          {picked.map((person) => (
            <button
              key={person.userId}
              type="button"
              className="chip"
              aria-label={translate("chats.newChat.remove", { name: person.name })}
              onClick={() => toggle(person)}
            >
              <PersonFace person={person} size={20} />
              <span className="cut">{person.name}</span>
              <X className="icon s12" aria-hidden />
            </button>
          ))}
        </div>
      )}
      <SearchField autoFocus value={query} onChange={onQuery} placeholder={translate("chats.newChat.search")} />
      <div className="rows">
        {query ? (
          section(found)
        ) : (
          <>
            {section(contacts.slice(0, FREQUENT_COUNT), translate("chats.newChat.frequent"))}
            {section(others, translate("chats.newChat.allContacts"))}
          </>
        )}
        {found.length === 0 && (
          <EmptyState
            icon={UsersRound}
            title={translate(query ? "chats.newChat.noMatchesTitle" : "chats.newChat.noContactsTitle")}
            description={translate(query ? "chats.newChat.noMatchesBody" : "chats.newChat.noContactsBody")}
            action={{
              label: translate("chats.newChat.goToContacts"),
              onClick: onContacts,
              testId: "new-chat-go-to-contacts",
            }}
          />
        )}
      </div>
    </>
  );
}
