/*
 * Shows what a search term finds: chats from the rooms store, then people and messages from their
 * own search hooks. Chats are matched here by name, while the other two report their own loading,
 * errors and retry. A press on a result closes the search and goes to the chat; for a person, a
 * chat is got ready first. How many messages are drawn is counted here, apart from how many are
 * loaded, and starts again with each new term.
 */
import { Search } from "lucide-react";
import { memo, useDeferredValue, useMemo, useState } from "react";
import { useNavigate } from "react-router";
import { nextClient } from "../../app/client/sending/clientFor.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { HighlightMatches } from "../../app/ui/HighlightMatches.tsx";
import { AlertText } from "../../app/ui/settings/AlertText.tsx";
import { pausePresses } from "../../app/ui/pausePresses.ts";
import { useAttempt } from "../../app/waiting/useAttempt.ts";
import { useMessageSearch } from "../../model/messages/search/useMessageSearch.ts";
import type { Person } from "../../model/people/person.ts";
import { PersonLine } from "../../model/people/PersonLine.tsx";
import { type ChatListRoom, colorSeedOf } from "../../model/rooms/chatListRoom.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { createDMRoom } from "../direct/createDMRoom.ts";
import { SearchFailure } from "./SearchFailure.tsx";
import { SearchHitRow } from "./SearchHitRow.tsx";
import { usePeopleSearch } from "./usePeopleSearch.ts";

export interface GlobalSearchResultsProps {
  /**
   * As typed; spaces around it are cut off before chats are matched.
   */
  query: string;
  /** A result has been opened. */
  onClose(): void;
}

/** One letter can be in thousands of messages. */
const MESSAGES_AT_ONCE = 50;

/** Chats, people and messages, in place of the chat list. The chats are there at once, and nothing comes in above them. */
export function GlobalSearchResults({ query, onClose }: GlobalSearchResultsProps) {
  const navigate = useNavigate();
  const rooms = useRoomsStore((state) => state.rooms);
  const contacts = usePeopleSearch(query);
  const messages = useMessageSearch(query);
  const opening = useAttempt("[Search] Couldn't open the chat:");
  const term = query.trim();
  // The count is kept with the term it was raised for.
  const [wanted, setWanted] = useState({ term, count: MESSAGES_AT_ONCE });
  // A count raised for an earlier term doesn't hold for this one: after 150 rows for "a", "ab"
  // begins with 50 again, with no effect needed to reset it.
  const count = wanted.term === term ? wanted.count : MESSAGES_AT_ONCE;
  // Upper and lower case count as the same, and the term may stand anywhere in the name.
  const chats = useMemo(
    () => Object.values(rooms).filter(({ name }) => name.toLowerCase().includes(term.toLowerCase())),
    [rooms, term],
  );
  // This has to stay below the hooks, as React needs the same ones called on every render, also
  // when the field has just been emptied.
  if (!term) {
    const [title, body] = [translate("chats.search.emptyTitle"), translate("chats.search.emptyBody")];
    return <EmptyState icon={Search} title={title} description={body} />;
  }

  function open(roomId: string, eventId?: string, threadId?: string): void {
    onClose();
    void navigate(chatPath(roomId, eventId, threadId));
  }

  // Draws 50 more, and asks for further messages when those at hand are all drawn. With 50 drawn
  // of 50 loaded it does both; with 50 drawn of 120 loaded, raising the count to 100 is enough.
  function showMore(): void {
    setWanted({ term, count: count + MESSAGES_AT_ONCE });
    if (messages.results.length <= count) messages.loadMore();
  }

  // The search closes last, once the room is there. If an earlier step fails, the results stay,
  // and the error has a place to appear below them.
  async function openChatWith({ userId, name, avatarUrl }: Person): Promise<void> {
    const client = await nextClient();
    open((await createDMRoom({ client, userId, displayName: name, avatarUrl })).roomId);
  }

  const loading = contacts.loading || messages.loading;
  // Counts all matching chats, not those drawn so far. Otherwise the notice that nothing was found
  // could flash up while the chat rows are still to come.
  const found = contacts.people.length + chats.length + messages.results.length;
  return (
    <div className="rows found" data-testid="global-search-results">
      <p role="status">{loading && translate("chats.search.searching")}</p>
      {chats.length > 0 && <h3 className="caption">{translate("chats.search.chats")}</h3>}
      <FoundChats chats={chats} term={term} onOpen={open} />
      {contacts.people.length > 0 && <h3 className="caption">{translate("chats.search.contacts")}</h3>}
      {contacts.people.map((person) => (
        <button
          key={person.userId}
          ref={pausePresses}
          type="button"
          className="person-row"
          disabled={opening.busy}
          onClick={() => void opening.attempt(() => openChatWith(person), translate("chats.search.openFailed"))}
        >
          <PersonLine person={person} query={term} />
        </button>
      ))}
      <SearchFailure {...contacts} retryLabel={translate("chats.search.retryContacts")} />
      {messages.results.length > 0 && <h3 className="caption">{translate("chats.search.messages")}</h3>}
      <p>{translate("chats.search.loadedOnly")}</p>
      <SearchFailure {...messages} retryLabel={translate("chats.search.retryMessages")} />
      {messages.results.slice(0, count).map((hit) => (
        <SearchHitRow
          key={hit.eventId}
          hit={hit}
          query={term}
          roomName={rooms[hit.roomId]?.name ?? hit.roomId}
          onClick={() => open(hit.roomId, hit.eventId, hit.threadId)}
        />
      ))}
      {found === 0 && !loading && !contacts.error && !messages.error && (
        <EmptyState
          icon={Search}
          title={translate("chats.search.noResultsTitle")}
          description={translate("chats.search.noResultsBody", { query: term })}
        />
      )}
      {(messages.hasMore || messages.results.length > count) && (
        <ActionButton className="w-full" busy={messages.loading} onClick={showMore}>
          {translate("chats.search.showMore")}
        </ActionButton>
      )}
      {opening.error && <AlertText belowList>{opening.error}</AlertText>}
    </div>
  );
}

interface FoundChatsProps {
  chats: readonly ChatListRoom[];
  term: string;
  onOpen(roomId: string): void;
}

/** One letter can match a thousand chats: they are drawn between the keys, and never hold up the next one. */
function FoundChats({ chats, term, onOpen }: FoundChatsProps) {
  // Chats and term are put off as one object, so that the highlighted term belongs to the rows it
  // stands in. The memo keeps that object the same while neither changes; a new one on every
  // render would set off another deferred render each time. The empty list to begin with lets the
  // first render through without any rows.
  const shown = useDeferredValue(
    useMemo(() => ({ chats, term }), [chats, term]),
    { chats: [], term },
  );
  return shown.chats.map((chat) => (
    <button key={chat.roomId} type="button" className="person-row" onClick={() => onOpen(chat.roomId)}>
      <FoundChat chat={chat} term={shown.term} />
    </button>
  ));
}

/**
 * Drawn again only when its chat or the term changes. The button stays outside, since its click
 * handler is new on every render and would defeat the memo.
 */
const FoundChat = memo(function FoundChat({ chat, term }: { chat: ChatListRoom; term: string }) {
  return (
    <>
      <Avatar src={chat.avatarUrl} alt="" fallbackText={chat.name} colorSeed={colorSeedOf(chat)} />
      <b className="cut">
        <HighlightMatches text={chat.name} query={term} />
      </b>
    </>
  );
});
