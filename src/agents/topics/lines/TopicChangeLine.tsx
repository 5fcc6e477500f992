/*
 * Shows an update of a topic as a line in the timeline: who made it, then the new title, status
 * and owner as far as the update has them, the time, and a note quoted below. The row's content is
 * parsed at each render, and a row that holds no update renders nothing.
 */
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { nameInRoom } from "../../../model/people/nameInRoom.ts";
import { useFromMembers } from "../../../model/people/roomMembers.ts";
import { useRoomsStore } from "../../../model/rooms/roomsStore.ts";
import { parseTopicUpdate } from "../../../model/topics/topicUpdate.ts";
import { fillTextSlot, TEXT_SLOT_MARK } from "../../../text/textSlot.ts";
import { translate } from "../../../text/translate.ts";
import { ChangeLine } from "../../changeLines/ChangeLine.tsx";
import { ChangeQuote } from "../../changeLines/ChangeQuote.tsx";
import { formatTimeOfDay } from "../../goals/goalTimes.ts";
import { TopicStatusChip } from "../TopicStatusChip.tsx";

interface TopicChangeLineProps {
  row: TimelineEvent;
  /** False for lines that go on after another one of the same sender. */
  showPicture: boolean;
}

/** A change of a topic in the timeline, in place of a bubble. */
export function TopicChangeLine({ row, showPicture }: TopicChangeLineProps) {
  const { roomId, sender, content, timestamp } = row;
  const me = useSessionStore((state) => state.userId);
  // Only an explicit true makes it a direct chat: a room that the store doesn't have counts as a
  // group.
  const inGroup = useRoomsStore(({ rooms }) => rooms[roomId]?.isDirect !== true);
  const change = parseTopicUpdate(content);
  const nameOf = (userId: string) => nameInRoom(roomId, userId);
  // Has to stay above the early return, since React needs the same hooks at each render; that is
  // why the change may still be missing here.
  useFromMembers(() => [sender, change?.needs ?? "", change?.owner ?? ""].map(nameOf).join("\n"));
  if (!change) return null;

  const { title, status, needs, owner, note } = change;
  // The owner's sentence is translated with a mark in place of the name, and the bold name then
  // fills it, so each language keeps its own word order. The note is also the key of its quote:
  // another note gets a new quote, without the state of the last one.
  return (
    <ChangeLine {...{ roomId, sender, inGroup, showPicture }} data-testid="topic-change" data-status={status}>
      <p className="change wrapped">
        <span className="line-clamp-2" data-testid="topic-change-by">
          <b>{sender === me ? translate("widgets.timeline.you") : nameOf(sender)}</b>
          {title && ` ${translate("widgets.topics.namedIt", { title })}`}
        </span>
        {status && <TopicStatusChip topic={{ status, needs }} me={me} nameOf={nameOf} />}
        {owner && (
          <span className="line-clamp-2" data-testid="topic-change-owner">
            {fillTextSlot(
              translate("widgets.topics.madeOwner", { name: TEXT_SLOT_MARK }),
              <b key="owner">{owner === me ? translate("widgets.topics.you") : nameOf(owner)}</b>,
            )}
          </span>
        )}
        <time>{formatTimeOfDay(timestamp)}</time>
        <i />
      </p>
      {note && (
        <ChangeQuote key={note} moreTestId="button-topic-note-more" data-testid="topic-change-note">
          <p className="whitespace-pre-line">{note}</p>
        </ChangeQuote>
      )}
    </ChangeLine>
  );
}
