/*
 * Draws one message found by a search as a button: sender, time, a snippet with the query
 * highlighted, and a mark when it stands in a thread. The sender's name and picture are looked up
 * for the room of the hit, as they can differ from room to room. The user's own messages carry a
 * translated "you" in place of the name.
 */
import { MessageSquareReply } from "lucide-react";
import { useMemo } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { memberNameAndAvatar } from "../../app/client/memberNames.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { HighlightMatches } from "../../app/ui/HighlightMatches.tsx";
import { formatRowTime } from "../../app/values/formatRowTime.ts";
import type { MessageSearchHit } from "../../model/messages/search/searchHits.ts";
import { searchSnippet } from "../../model/messages/search/searchSnippet.ts";
import { displayNameOrLocalpart } from "../../model/people/shortUserId.ts";
import { APP_LOCALE } from "../../text/setup.ts";
import { translate } from "../../text/translate.ts";

interface SearchHitRowProps {
  hit: MessageSearchHit;
  query: string;
  /** Where hits of several rooms stand together. */
  roomName?: string;
  /**
   * Told to screen readers as the current item.
   */
  selected?: boolean;
  /**
   * Gives the row an id by which it can be found in the page. Zero counts as well; without an
   * index there is no id.
   */
  index?: number;
  onClick: () => void;
}

/** Two lines show no more, however wide. */
const SHOWN_CHARS = 600;

export function SearchHitRow({ hit, query, roomName, selected = false, index, onClick }: SearchHitRowProps) {
  const member = memberNameAndAvatar(hit.sender, hit.roomId);
  const name = displayNameOrLocalpart(hit.sender, member.name);
  // The snippet is taken from the whole body first and cut afterwards. Cutting the body first
  // would lose a match that stands further back than 600 characters.
  const snippet = useMemo(() => searchSnippet(hit.body, query).slice(0, SHOWN_CHARS), [hit.body, query]);
  return (
    <button
      type="button"
      className="found-message"
      id={index === undefined ? undefined : `message-search-hit-${index}`}
      aria-current={selected}
      onClick={onClick}
    >
      <Avatar src={member.avatarUrl} alt="" size={32} fallbackText={name} colorSeed={hit.sender} />
      <span className="lines">
        {roomName && <span className="where cut">{roomName}</span>}
        <span className="first">
          <b className="cut">{hit.sender === getClient()?.getUserId() ? translate("widgets.search.you") : name}</b>
          <time title={new Date(hit.timestamp).toLocaleString(APP_LOCALE)}>{formatRowTime(hit.timestamp)}</time>
        </span>
        <span className="line-clamp-2">
          <HighlightMatches text={snippet} query={query} />
        </span>
        {hit.threadId && (
          <span className="where first">
            <MessageSquareReply className="icon s12" aria-hidden />
            {translate("widgets.search.threadReply")}
          </span>
        )}
      </span>
    </button>
  );
}
