/*
 * Turns a reference to a message into a button with the sender's face, name and an excerpt. The
 * reference is first resolved to a room and an event, then that event is loaded as a quote. If
 * either step yields nothing, the reference stays as plain text. A press leads to the message, by
 * a route that depends on where the chip and the message are.
 */
import { useMemo } from "react";
import { useNavigate, useSearchParams } from "react-router";
import { getClient } from "../../app/client/clientState.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { cutText } from "../../app/values/cutText.ts";
import { withoutKey } from "../../app/values/withoutKey.ts";
import { findRowIds } from "../../model/messages/roomTimelines.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { useMember } from "../../model/people/roomMembers.ts";
import { MemberFace } from "../../model/people/Sender.tsx";
import { translate } from "../../text/translate.ts";
import type { EventRef } from "../text/eventRefs.ts";
import { type CitedTarget, isLinkableMessage, resolveCitedMessage } from "./resolveCitedMessage.ts";
import { scrollToThreadRow } from "./scrollToThreadRow.ts";
import { useQuotedMessage } from "./useQuotedMessage.ts";

const EXCERPT_MAX_CHARS = 300;

interface MessageIdChipProps {
  mention: EventRef;
  /** The room of the bubble. */
  roomId: string;
  /**
   * Set for a chip in a thread, where a press looks for the row in that same thread first.
   */
  inThread: boolean;
}

/** A cited message, to be pressed. Until that message is found, it is the reference as it was written. */
export function MessageIdChip(props: MessageIdChipProps) {
  const { mention, roomId } = props;
  // One text, so that changes to other rows don't reach the chip. A deleted message has no row, but may be loaded later.
  const rowIds = useTimelineStore(() =>
    mention.full ? "" : findRowIds(roomId, mention.id).join(" ") || oldestLoadedId(roomId),
  );
  // `rowIds` is also what sets off a new search: the client's room isn't watched, so without this
  // dependency a reference that had no match would stay unresolved after more messages were
  // loaded.
  const target = useMemo(() => {
    const client = getClient();
    return client && resolveCitedMessage(client, roomId, mention, rowIds.split(" "));
  }, [roomId, mention, rowIds]);
  return target ? <CitedMessage target={target} {...props} /> : mention.id;
}

/**
 * The first event of the live timeline changes when older ones are loaded before it, which makes
 * this a cheap sign that there is more to search.
 */
const oldestLoadedId = (roomId: string): string =>
  getClient()?.getRoom(roomId)?.getLiveTimeline().getEvents()[0]?.getId() ?? "";

function CitedMessage({ target, mention, roomId, inThread }: MessageIdChipProps & { target: CitedTarget }) {
  const quote = useQuotedMessage(target.roomId, target.eventId);
  const member = useMember(target.roomId, quote?.sender ?? "");
  const navigate = useNavigate();
  const [query, setQuery] = useSearchParams();
  // State events and edits have no row to jump to, so they too stay as written. All hooks stand
  // above this return.
  if (!quote || !isLinkableMessage(quote.event)) return mention.id;

  // A message of another room is opened by its path. In a thread, scrolling is enough if the row
  // is there. Otherwise the event goes into the query and `thread` is taken out of it, replacing
  // the current history entry.
  function jump(from: Element): void {
    if (target.roomId !== roomId) void navigate(chatPath(target.roomId, target.eventId));
    else if (!inThread || !scrollToThreadRow(from, target.eventId)) {
      setQuery({ ...withoutKey(Object.fromEntries(query), "thread"), event: target.eventId }, { replace: true });
    }
  }

  const name = member.name || translate("widgets.message.unknownSender");
  // Runs of white space shrink to one space before the cut, so line breaks and indents don't use
  // up the 300 characters.
  const excerpt = cutText(quote.text.replace(/\s+/g, " ").trim(), EXCERPT_MAX_CHARS);
  return (
    <button
      type="button"
      className="id-chip"
      title={`${name}: ${excerpt}`}
      data-testid="message-id-chip"
      onClick={(click) => jump(click.currentTarget)}
    >
      <MemberFace roomId={target.roomId} userId={quote.sender} size={14} />
      <b className="cut">{name}</b>
      {excerpt && <span className="cut">· {excerpt}</span>}
    </button>
  );
}
