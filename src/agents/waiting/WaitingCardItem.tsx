/*
 * Draws one waiting request: the card to answer it with, a head that leads to its chat, and a
 * button below that answers "pass". The promise of tryToAnswer is dropped, so a failed dismissal
 * becomes known here only through the answer attempts store, where it is looked up by the card's
 * event ID.
 */
import { useNavigate } from "react-router";
import { getClient } from "../../app/client/clientState.ts";
import { getRoomMemberName } from "../../app/client/memberNames.ts";
import { chatPath } from "../../app/links/chatPath.ts";
import { ActionButton } from "../../app/ui/ActionButton.tsx";
import type { RequestCardView } from "../../model/cards/waitingCards.ts";
import { useFromMembers } from "../../model/people/roomMembers.ts";
import { MemberFace } from "../../model/people/Sender.tsx";
import { useIsDirectChat } from "../../model/rooms/isDirectChat.ts";
import { translate } from "../../text/translate.ts";
import { tryToAnswer, useAnswerAttemptsStore } from "../cards/answerAttemptsStore.ts";
import { AgentRequestCard } from "../cards/view/AgentRequestCard.tsx";
import { waitingTimeLeftText } from "../cards/view/cardTexts.ts";
import { guardCardPresses } from "../cards/view/guardCardPresses.ts";
import { TimeLeft } from "../cards/view/TimeLeft.tsx";
import { useChatName } from "./useChatName.ts";

/** A request that can be answered right here, or left to its agent. */
export function WaitingCardItem({ view }: { view: RequestCardView }) {
  const { card } = view;
  // Compares the answer that failed, so that the message about dismissing doesn't appear when some
  // other answer to the same card failed.
  const failed = useAnswerAttemptsStore((attempts) => attempts.failed[card.eventId] === "pass");
  return (
    <div className="waiting-card" data-testid="waiting-card">
      <AgentRequestCard view={view} header={<AgentHead view={view} />} />
      <div className="below" {...guardCardPresses(view)}>
        {failed && <p role="alert">{translate("chats.waiting.dismissFailed")}</p>}
        <ActionButton onClick={() => void tryToAnswer(card, "pass")} data-testid="button-dismiss-card">
          {translate("chats.waiting.dismiss")}
        </ActionButton>
      </div>
    </div>
  );
}

function AgentHead({ view: { card, request } }: { view: RequestCardView }) {
  const { roomId, sender } = card;
  const navigate = useNavigate();
  const name = useFromMembers(() => getRoomMemberName(roomId, sender));
  // Asked for in every case, because a hook can't be called conditionally, although the name is
  // shown only outside a direct chat.
  const chatName = useChatName(roomId);
  // Whoever answers there is heard by the others, too.
  const isAgentsOwn = useIsDirectChat(roomId, getClient()?.getRoom(roomId));
  // The whole head is one button, so its contents are spans and not controls of their own. It
  // opens the chat by its room alone, without pointing to the request.
  return (
    <button type="button" className="head" onClick={() => void navigate(chatPath(roomId))}>
      <MemberFace roomId={roomId} userId={sender} size={22} />
      <span className="cut">{name}</span>
      {!isAgentsOwn && <span className="where cut">{translate("chats.waiting.inChat", { name: chatName })}</span>}
      <TimeLeft expiresAt={request.expires_at} format={waitingTimeLeftText} />
    </button>
  );
}
