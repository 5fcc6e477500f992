/*
 * Sums up what waits for the user in one row that opens the waiting page, and draws nothing when
 * nothing waits. The count adds cards and topics, while the text previews just one of them, with a
 * card going before a topic: two cards and one topic show 3 and the first card.
 */
import { Hand } from "lucide-react";
import { useLocation, useNavigate } from "react-router";
import { getRoomMemberName } from "../../app/client/memberNames.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { cutText } from "../../app/values/cutText.ts";
import { useFromMembers } from "../../messages/bubble/roomMembers.ts";
import { ROW_TEXT_MAX_CHARS } from "../../rooms/list/chatListRoom.ts";
import { translate } from "../../text/translate.ts";
import { useWaitingCards } from "../cards/useRequestCards.ts";
import type { RequestCardView } from "../cards/waitingCards.ts";
import { useTopicsNeedingMe } from "../topics/useTopics.ts";
import { WAITING_ROUTE } from "./waitingRoute.ts";

/** Above the chats, for as long as something waits for the user. */
export function WaitingForYouRow() {
  const cards = useWaitingCards();
  const topics = useTopicsNeedingMe(useSessionStore((state) => state.userId));
  const isOpen = useLocation().pathname === WAITING_ROUTE;
  const navigate = useNavigate();
  // Undefined when only topics wait, and then the text falls back to the first topic.
  const [newestCard] = cards;
  // Empty without topics, but then it isn't displayed: either a card takes the line or the row is
  // left out.
  const title = topics[0]?.topic.title ?? "";
  const count = cards.length + topics.length;
  // Has to stay below the hooks: React needs the same ones on each render, and the count can leave
  // or reach 0 while this is mounted.
  if (count === 0) return null;
  return (
    <button
      type="button"
      className="chat-row unread"
      aria-current={isOpen ? "page" : undefined}
      onClick={() => void navigate(WAITING_ROUTE)}
      data-testid="waiting-for-you-row"
    >
      <span className="waiting-mark">
        <Hand className="icon" aria-hidden />
      </span>
      <span className="lines">
        <span className="first">
          <span className="name cut">{translate("chats.waiting.title")}</span>
        </span>
        <span className="second">
          <span className="cut">
            {newestCard ? <CardLine view={newestCard} /> : translate("chats.waiting.topicNeedsYou", { title })}
          </span>
          <span className="count" data-testid="waiting-for-you-count">
            {count}
          </span>
        </span>
      </span>
    </button>
  );
}

/**
 * A component of its own because it calls a hook for the sender's name, which the row couldn't do
 * only when there is a card.
 */
function CardLine({ view: { card, request } }: { view: RequestCardView }) {
  const name = useFromMembers(() => getRoomMemberName(card.roomId, card.sender));
  return translate("chats.nameAndText", { name, text: cutText(request.title, ROW_TEXT_MAX_CHARS) });
}
