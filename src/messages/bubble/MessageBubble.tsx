/*
 * Draws one message of a chat or thread, or a short notice where it has been deleted. The outer
 * component drops events of other types, settles whose message it is and whether a picture column
 * is kept, and passes the result down. The inner one then reads the shown content, the offered
 * handlers and any goal or topic tied to the row, and chooses between a plain bubble and a card.
 * One handlers object serves the action row, the failure line, the reactions and the thread badge,
 * so what a row offers is decided in a single place.
 */
import { memo, useMemo, useRef } from "react";
import { GoalCard } from "../../agents/goals/card/GoalCard.tsx";
import { useGoalOfRow } from "../../agents/goals/card/useGoalOfRow.ts";
import { SavedToLine } from "../../agents/goals/saving/SavedToLine.tsx";
import { TopicCard } from "../../agents/topics/card/TopicCard.tsx";
import { useTopicOfRow } from "../../agents/topics/card/useTopicOfRow.ts";
import { getClient } from "../../app/client/clientState.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import { IS_COARSE_POINTER } from "../../media/composer/enterKey.ts";
import { readContent } from "../../model/messages/content/readContent.ts";
import { type ResolvedEdit, shownContentOf } from "../../model/messages/content/resolveEditedContent.ts";
import { messageClasses } from "../../model/messages/groupPosition.ts";
import { mentionsUser } from "../../model/messages/mentions/mentionsUser.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useProfileStore } from "../../model/people/profileStore.ts";
import { SenderName, SenderPicture, SpokenSender } from "../../model/people/Sender.tsx";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { ActionRow } from "../actions/ActionRow.tsx";
import { offeredHandlers } from "../actions/offeredActions.ts";
import { shownMediaKind } from "../body/shownMediaKind.ts";
import { MessageBody } from "../body/MessageBody.tsx";
import type { MessageBubbleProps } from "./bubbleProps.ts";
import { LinesAbove } from "./LinesAbove.tsx";
import { FailureLine, MetaLine } from "./MetaLine.tsx";
import { PROGRESS_CONTENT_KEY } from "./ProgressMark.tsx";
import { Reactions } from "./Reactions.tsx";
import { ThreadBadge } from "./ThreadBadge.tsx";

/** One message of a chat or thread. Drawn anew only when its props change, so hand it stable handlers. */
export const MessageOrDeleted = memo(function MessageOrDeleted(props: MessageBubbleProps) {
  const { event, roomId, isOwn, groupPosition, showSender = true } = props;
  const isDirect = useRoomsStore((state) => state.rooms[roomId]?.isDirect === true);
  // Comes after the store hook, because React needs the same hooks in the same order on every
  // draw. Encrypted events pass too, so a message that can't be read yet still gets a row.
  if (event.type !== "m.room.message" && event.type !== "m.room.encrypted") return null;

  const client = getClient();
  // An `isOwn` from the caller wins, even when it is false. Otherwise the user IDs are compared
  // without regard to case, and with no client the message counts as somebody else's.
  const own = isOwn ?? event.sender.toLowerCase() === client?.getUserId()?.toLowerCase();
  const besidePictures = !own && !isDirect;
  // Whether the message is deleted is asked of the client's room, not of the row. If the client,
  // the room or the event can't be found, the message is drawn as usual.
  if (!client?.getRoom(roomId)?.findEventById(event.eventId)?.isRedacted()) {
    return <MessageBubble {...props} own={own} besidePictures={besidePictures} named={besidePictures && showSender} />;
  }
  return (
    <div className={messageClasses(own, groupPosition)}>
      <div className="column">
        {besidePictures && <span className="space" />}
        <p className="deleted">{translate("widgets.message.deleted")}</p>
      </div>
    </div>
  );
});

interface BubbleProps extends MessageBubbleProps {
  /**
   * The settled answer, to be read here in place of `isOwn`, which may still be undefined.
   */
  own: boolean;
  /** The row keeps room for its sender's picture. */
  besidePictures: boolean;
  /**
   * A row that continues a run of one sender has this false: it keeps the space beside it, but
   * shows neither picture nor name.
   */
  named: boolean;
}

const PADDING_CLASSES = { "m.image": "has-picture", "m.video": "has-video", "m.file": "has-file", "m.audio": "" };

function MessageBubble(props: BubbleProps) {
  const { event: row, roomId, own, besidePictures, named, isPinned = false, isThreadContext: inThread = false } = props;
  const surface = useRef<HTMLDivElement>(null);
  const phone = useIsMobileLayout();
  // Worked out again only for a new row object, so a row changed in place would go on showing its
  // old words.
  const shown = useMemo(() => shownContentOf(row), [row]);
  const mentionsMe = useMentionsMe(row, shown, props.unreadMention === true && !own);

  const handlers = offeredHandlers(row, props, inThread);
  const isProgress = readContent(row.content)[PROGRESS_CONTENT_KEY] === true;
  // Takes the time of the last edit, or that of sending if there was none: sent at 10:00 and
  // edited at 10:20 gives 10:20. Undefined means an ordinary message, and the lines above and
  // below go by that.
  const progressAt = isProgress ? (shown.editedAt ?? row.timestamp) : undefined;
  const media = shownMediaKind(row);
  const failed = own && row.sendStatus === "failed";
  const goal = useGoalOfRow(row);
  const topic = useTopicOfRow(row);
  // Either one makes a card, but a goal goes first: with both, the goal card is drawn, and the
  // topic card and the message body are left out.
  const isCard = Boolean(goal ?? topic);
  // A card inside a thread gives up the picture column; a plain bubble there keeps it.
  const withPicture = besidePictures && !(isCard && inThread);
  // Stays undefined when no thread handler is offered, rather than turning into a function that
  // does nothing.
  const onThread = handlers.onThread && (() => handlers.onThread?.(row));
  // Built once and placed either within the topic card or straight into the surface, so both ways
  // show the same lines.
  const inside = (
    <>
      {!besidePictures && !isCard && <SpokenSender roomId={roomId} userId={row.sender} own={own} />}
      <LinesAbove {...{ row, inThread, mentionsMe, progressAt }} />
      {!goal && <MessageBody row={row} shown={shown} inThread={inThread} isTopic={topic !== undefined} />}
    </>
  );

  // The surface leaves out its tab stop only when a mobile layout and a coarse pointer come
  // together, so a narrow window with a mouse can still be reached by keyboard. React writes
  // `data-own` as "true" or "false", so styles have to match the value and not just the attribute.
  // An empty list of reactions draws nothing, as its first entry is asked for.
  return (
    <ActionRow
      {...{ row, own, isPinned, handlers, surface, phone }}
      position={props.groupPosition}
      className={isCard ? classNames("card", inThread && "whole") : undefined}
    >
      {withPicture && (named ? <SenderPicture roomId={roomId} userId={row.sender} /> : <span className="space" />)}
      <div className="content">
        {named && !isCard && <SenderName roomId={roomId} userId={row.sender} />}
        <div
          ref={surface}
          className={classNames(
            isCard ? "root-card" : "bubble",
            media && PADDING_CLASSES[media],
            mentionsMe && "mentions-you",
          )}
          tabIndex={phone && IS_COARSE_POINTER ? undefined : 0}
          data-own={own && !isCard}
        >
          {topic && !goal ? (
            <TopicCard {...{ row, topic, own, inThread }} onOpen={onThread}>
              {inside}
            </TopicCard>
          ) : (
            inside
          )}
          {goal && <GoalCard row={row} goal={goal} own={own} inThread={inThread} />}
        </div>
        <MetaLine
          row={row}
          own={own}
          isPinned={isPinned}
          isEdited={shown.isEdited}
          progressAt={progressAt}
          isCard={isCard}
        />
        {failed && <FailureLine row={row} handlers={handlers} />}
        {row.reactions?.[0] && <Reactions row={row} onReact={handlers.onReact} />}
        {!isCard && <SavedToLine roomId={roomId} eventId={row.eventId} />}
        {!inThread && !isCard && (
          <ThreadBadge roomId={roomId} rootId={row.eventId} onClick={() => handlers.onThread?.(row)} />
        )}
      </div>
    </ActionRow>
  );
}

/** An edit may have taken the mention out again. */
function useMentionsMe(row: TimelineEvent, shown: ResolvedEdit, isUnreadMention: boolean): boolean {
  // Rows without an unread mention select a constant, so a changed display name doesn't redraw
  // them. The hook has to stay above the early return.
  const myName = useProfileStore((state) => (isUnreadMention ? state.displayName : ""));
  if (!isUnreadMention) return false;
  // The words now shown replace the sent ones before the check; the other fields remain those of
  // the row's content.
  const content = { ...row.content, body: shown.body, formatted_body: shown.formattedBody };
  return mentionsUser(content, getClient()?.getUserId(), myName);
}
