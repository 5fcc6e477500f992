/*
 * Draws the quoted message above a reply, with its sender and the beginning of its text, as a
 * button that leads to it.
 */
import { useSearchParams } from "react-router";
import { cutText } from "../../app/values/cutText.ts";
import { useMember } from "../../model/people/roomMembers.ts";
import { translate } from "../../text/translate.ts";
import { scrollToThreadRow } from "./scrollToThreadRow.ts";
import { useQuotedMessage } from "./useQuotedMessage.ts";

const EXCERPT_MAX_CHARS = 100;

interface ReplyPreviewProps {
  replyToEventId: string;
  roomId: string;
  inThread: boolean;
}

/** The message that a reply answers, and the way to it. */
export function ReplyPreview({ replyToEventId, roomId, inThread }: ReplyPreviewProps) {
  const quote = useQuotedMessage(roomId, replyToEventId);
  // Until the quote is there this asks for an empty ID, as the hook must run on every draw.
  const { name } = useMember(roomId, quote?.sender ?? "");
  const [query, setQuery] = useSearchParams();
  // A message that can't be had leaves no preview, and the reply stands alone.
  if (!quote) return null;

  // In a thread this only scrolls, and does nothing if the row isn't there. Elsewhere it sets
  // `event` and keeps the rest of the query.
  function jump(from: Element): void {
    if (inThread) scrollToThreadRow(from, replyToEventId);
    else setQuery({ ...Object.fromEntries(query), event: replyToEventId }, { replace: true });
  }

  const { text } = quote;
  // A text of exactly 100 characters is shown whole; from 101 on it is cut and gets the dots.
  return (
    <button type="button" className="quote" data-testid="reply-preview" onClick={(click) => jump(click.currentTarget)}>
      <strong className="cut">{name || translate("widgets.message.unknownSender")}</strong>
      <span className="line-clamp-2" dir="auto">
        {text.length > EXCERPT_MAX_CHARS ? `${cutText(text, EXCERPT_MAX_CHARS)}...` : text}
      </span>
    </button>
  );
}
