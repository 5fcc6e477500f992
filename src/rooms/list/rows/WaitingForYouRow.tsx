import { Hand } from "lucide-react";
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { cutText } from "../../../app/values/cutText.ts";
import { useWaitingCards } from "../../../model/cards/useRequestCards.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { WAITING_ROUTE } from "../../../model/cards/waitingRoute.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { ROW_TEXT_MAX_CHARS } from "../../../model/rooms/chatListRoom.ts";
import { useTopicsNeedingMe } from "../../../model/topics/useTopics.ts";
import { translate } from "../../../text/translate.ts";
import { PageRow } from "./PageRow.tsx";

/** Above the chats, for as long as something waits for the user. */
export function WaitingForYouRow() {
  const cards = useWaitingCards();
  const topics = useTopicsNeedingMe(useSessionStore((state) => state.userId));
  const [newestCard] = cards;
  const title = topics[0]?.topic.title ?? "";
  const count = cards.length + topics.length;
  if (count === 0) return null;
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
      {newestCard ? <CardLine view={newestCard} /> : translate("chats.waiting.topicNeedsYou", { title })}
    </PageRow>
  );
}

function CardLine({ view: { card, request } }: { view: RequestCardView }) {
  const name = useFromMembers(() => getRoomMemberName(card.roomId, card.sender));
  return translate("chats.nameAndText", { name, text: cutText(request.title, ROW_TEXT_MAX_CHARS) });
}
