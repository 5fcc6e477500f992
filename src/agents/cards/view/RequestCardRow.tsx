/*
 * Puts an agent's request into the timeline as a row, with the card inside. The view comes from
 * the filed cards, or is built from the event itself until the card is filed. Whether the room is
 * direct then decides how the sender appears: groups show face and name at the start of a run,
 * direct rooms use SpokenSender.
 */
import { getRoomMemberName } from "../../../app/client/memberNames.ts";
import { classNames } from "../../../app/ui/classNames.ts";
import { parseAgentRequest } from "../../../model/cards/agentRequest.ts";
import { effectiveRequestState } from "../../../model/cards/describeCard.ts";
import { useRequestCardView } from "../../../model/cards/useRequestCards.ts";
import type { RequestCardView } from "../../../model/cards/waitingCards.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { type GroupPosition, messageClasses } from "../../../model/messages/groupPosition.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { MemberFace, SpokenSender } from "../../../model/people/Sender.tsx";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { AgentRequestCard } from "./AgentRequestCard.tsx";

interface RequestCardRowProps {
  event: TimelineEvent;
  position: GroupPosition;
  /** False for rows that continue a run of one sender. */
  showSender: boolean;
}

/** An agent's request in the chat, in place of a bubble. */
export function RequestCardRow({ event, position, showSender }: RequestCardRowProps) {
  const { eventId, roomId, sender } = event;
  const view = useRequestCardView(eventId) ?? readCard(event);
  // A room that the store doesn't have yet counts as a group, since undefined is not true.
  const inGroup = useRoomsStore(({ rooms }) => rooms[roomId]?.isDirect !== true);
  // Content that doesn't parse as a request, and has no filed card, gives no row.
  if (!view) return null;
  // In a group, a row that continues a run gets an empty space in place of the face.
  const named = inGroup && showSender;
  return (
    <div
      className={classNames(messageClasses(false, position), "asks", inGroup && "in-group")}
      data-testid={inGroup ? "agent-card-row" : undefined}
    >
      <div className="column">
        {named && <MemberFace roomId={roomId} userId={sender} size={24} />}
        {inGroup && !named && <span className="space" />}
        <div className="content">
          {named && <SenderLine roomId={roomId} userId={sender} />}
          {!inGroup && <SpokenSender roomId={roomId} userId={sender} own={false} />}
          <AgentRequestCard view={view} />
        </div>
      </div>
    </div>
  );
}

function SenderLine({ roomId, userId }: { roomId: string; userId: string }) {
  const name = useFromMembers(() => getRoomMemberName(roomId, userId));
  return (
    <span className="sender cut" data-testid="agent-card-sender">
      {name}
    </span>
  );
}

/** A row can be quicker than the filing of its card. */
function readCard({ eventId, roomId, sender, timestamp, content }: TimelineEvent): RequestCardView | null {
  const request = parseAgentRequest(content);
  if (!request) return null;
  const relation = readContent(content)["m.relates_to"];
  // Only a thread relation gives a thread ID; a plain reply has no such rel_type and leaves it
  // undefined.
  const threadId = relation?.rel_type === "m.thread" ? relation.event_id : undefined;
  const card = { eventId, roomId, sender, timestamp, request, threadId };
  // The state is worked out against the clock at this render. isCopy and pendingAnswer stay unset,
  // so the controls treat the card as an original with no answer pending.
  return { card, request, state: effectiveRequestState(request, Date.now()) };
}
