/*
 * Shows the contacts under three chips that filter by kind, or the first steps for somebody who
 * has no contacts yet. The caller owns the chosen filter, while the contacts and their loading
 * state come from the contacts store. Entries are sorted, the user's own is added, and the agent
 * marks then split them into the lists that feed both the chips' counts and the lettered sections.
 */
import { Bot, UserRoundPlus } from "lucide-react";
import { useMemo, useState } from "react";
import { ActionButton } from "../../../app/ui/ActionButton.tsx";
import { useFromAgentMarks } from "../../../model/agents/agentMarks.ts";
import { guessIdentity } from "../../../model/agents/guessIdentity.ts";
import type { ContactEntry } from "../../../model/people/contactEntry.ts";
import { useContactsStore } from "../../../model/people/contactsStore.ts";
import { LoadingRows } from "../../../rooms/list/rows/LoadingRows.tsx";
import { translate } from "../../../text/translate.ts";
import { sortedByName } from "../contactOrder.ts";
import { useOwnEntry } from "../useOwnEntry.ts";
import { InvitationsEntry } from "./InvitationsEntry.tsx";
import { LetterSections } from "./LetterSections.tsx";
import { SelfContactRow } from "./SelfContactRow.tsx";

/**
 * `KindFilter` is derived from these kinds, so `as const` is needed to keep them as literals. A
 * new kind also needs a list in `byKind`, whose return type demands one for each.
 */
const CHIPS = [
  { kind: "all", label: "app.contacts.all" },
  { kind: "human", label: "app.contacts.people" },
  { kind: "agent", label: "app.contacts.agents" },
] as const;

export type KindFilter = (typeof CHIPS)[number]["kind"];

interface Filtering {
  filter: KindFilter;
  onFilter(filter: KindFilter): void;
}

interface FirstSteps {
  onFind(): void;
  onShareLink(): void;
}

/** What the column shows while nothing is searched. */
export function ContactList({ filter, onFilter, ...firstSteps }: Filtering & FirstSteps) {
  const loaded = useContactsStore((state) => state.loaded);
  const hasContacts = useContactsStore((state) => state.contacts.size > 0);
  // Contacts that are already there show even before `loaded` is set. Only an empty store needs
  // the flag, to tell "still loading" from "has none".
  if (hasContacts) return <FilteredContacts filter={filter} onFilter={onFilter} />;
  return (
    <>
      <InvitationsEntry />
      <div className="rows">
        {loaded ? <NoContacts {...firstSteps} /> : <LoadingRows label={translate("app.loading.label")} />}
      </div>
    </>
  );
}

function FilteredContacts({ filter, onFilter }: Filtering) {
  const contacts = useContactsStore((state) => state.contacts);
  const me = useOwnEntry();
  // The user's own entry is added to the contacts, so three stored contacts give a count of 4
  // under "all". It also means that "all" is never empty, which is why the empty text below has
  // just two wordings.
  const entries = useMemo(() => [...sortedByName(contacts.values()), me], [contacts, me]);
  // A string is compared by its content, so the memo on the next line keeps its lists as long as
  // the same agents come out in the same order. A fresh array would count as a change each time.
  const agentIds = useFromAgentMarks(() => idsOfAgents(entries));
  const kinds = useMemo(() => byKind(entries, agentIds.split(" ")), [entries, agentIds]);
  // Every press of a chip gives a new list, which stands at its top.
  const [presses, setPresses] = useState(0);
  // Pressing the chip that is already chosen leaves the filter as it is but still raises
  // `presses`. That number is the key of `LetterSections`, so React mounts it anew and its old
  // scroll position is gone.
  function choose(kind: KindFilter): void {
    onFilter(kind);
    setPresses(presses + 1);
  }
  return (
    <>
      <div className="chips" role="group" aria-label={translate("app.contacts.filterLabel")}>
        {CHIPS.map(({ kind, label }) => (
          <button key={kind} type="button" className="chip" aria-pressed={kind === filter} onClick={() => choose(kind)}>
            {kind === "agent" && <Bot className="icon s14" aria-hidden />}
            {translate(label)} <span className="font-normal tabular-nums">{kinds[kind].length}</span>
          </button>
        ))}
      </div>
      <InvitationsEntry />
      {kinds[filter].length > 0 ? (
        <LetterSections key={presses} entries={kinds[filter]} />
      ) : (
        <p className="folder-empty">
          {translate(filter === "agent" ? "app.contacts.noAgents" : "app.contacts.noPeople")}
        </p>
      )}
    </>
  );
}

/** As one text: it stays the same while the marks that arrive change nothing here. */
function idsOfAgents(entries: readonly ContactEntry[]): string {
  // Entries are judged anew on each call, so a mark that arrives later can move somebody from
  // people to agents.
  const agents = entries.filter(({ userId, displayName }) => guessIdentity(userId, displayName).kind === "agent");
  // A space can separate the IDs because Matrix user IDs contain none; the caller splits at the
  // same character.
  return agents.map(({ userId }) => userId).join(" ");
}

function byKind(all: ContactEntry[], agentIds: readonly string[]): Record<KindFilter, ContactEntry[]> {
  // A set keeps each test cheap, as the whole list is run through twice below.
  const agents = new Set(agentIds);
  const isAgent = ({ userId }: ContactEntry) => agents.has(userId);
  // Each entry lands in exactly one of `human` and `agent`, in its former order, so their counts
  // add up to that of `all`, which is the given array itself.
  return { all, human: all.filter((entry) => !isAgent(entry)), agent: all.filter(isAgent) };
}

function NoContacts({ onFind, onShareLink }: FirstSteps) {
  return (
    <>
      <SelfContactRow />
      <div className="empty">
        <span className="circle">
          <UserRoundPlus className="icon s24" aria-hidden />
        </span>
        <h3>{translate("app.contacts.emptyTitle")}</h3>
        <p>{translate("app.contacts.emptyBody")}</p>
        <ActionButton tone="primary" onClick={onFind}>
          {translate("app.contacts.findPeople")}
        </ActionButton>
        <ActionButton className="mt-1" onClick={onShareLink}>
          {translate("app.contacts.shareMyLink")}
        </ActionButton>
      </div>
    </>
  );
}
