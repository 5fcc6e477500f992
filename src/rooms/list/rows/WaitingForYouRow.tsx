/*
 * Fills a `PageRow` that leads to the page of waiting requests and topics. The line below the
 * title comes from the best source at hand: the first card, else the title of the first topic,
 * else a pale shape while only the count is known.
 */
import { Hand } from "lucide-react";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { cutText } from "../../../app/values/cutText.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { WAITING_ROUTE } from "../../../model/cards/waitingRoute.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { ROW_TEXT_MAX_CHARS } from "../../../model/rooms/chatListRoom.ts";
import type { TopicInRoom } from "../../../model/topics/topicsStore.ts";
import { translate } from "../../../text/translate.ts";
import { PageRow } from "./PageRow.tsx";

interface WaitingForYouRowProps {
  /** Right after a start the device knows no more than this. */
  count: number;
  /**
   * The first card is taken as the newest, so the order matters here.
   */
  cards: readonly RequestCardView[];
  topics: readonly TopicInRoom[];
}

/** Above the chats, for as long as something waits for the user. */
export function WaitingForYouRow({ count, cards, topics }: WaitingForYouRowProps) {
  // An empty list gives `undefined` here, and the topic's title gets its turn.
  const [newestCard] = cards;
  const title = topics[0]?.topic.title;
  return (
    <PageRow
      path={WAITING_ROUTE}
      mark={
        <span className="waiting-mark">
          <Hand className="icon" aria-hidden />
        </span>
      }
      title={translate("chats.waiting.title")}
      count={count}
      testId="waiting-for-you"
    >
      {newestCard ? (
        <CardLine view={newestCard} />
      ) : title ? (
        translate("chats.waiting.topicNeedsYou", { title })
      ) : (
        <i className="bone block h-2.5 w-42" />
      )}
    </PageRow>
  );
}

/**
 * A component of its own, so that its hook runs only while there is a card. The request's title is
 * cut to the row's limit, but the sender's name is not.
 */
function CardLine({ view: { card, request } }: { view: RequestCardView }) {
  const name = useFromMembers(() => getRoomMemberName(card.roomId, card.sender));
  return translate("chats.nameAndText", { name, text: cutText(request.title, ROW_TEXT_MAX_CHARS) });
}
