import { AtSign, Forward } from "lucide-react";
import { memo, useMemo, useRef } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { useIsMobileLayout } from "../../app/ui/useIsMobileLayout.ts";
import type { TimelineEvent } from "../../chat/timeline/timelineEvent.ts";
import { mentionsUser } from "../../notifications/mentions/mentionsUser.ts";
import { useProfileStore } from "../../people/profile/profileStore.ts";
import { useRoomsStore } from "../../rooms/list/roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { ActionRow } from "../actions/ActionRow.tsx";
import { offeredHandlers } from "../actions/offeredActions.ts";
import { MessageBody } from "../body/MessageBody.tsx";
import { mediaKindOf } from "../body/mediaKind.ts";
import { ReplyPreview } from "../chips/ReplyPreview.tsx";
import { readContent } from "../rows/readContent.ts";
import { type ResolvedEdit, shownContentOf } from "../rows/resolveEditedContent.ts";
import { type MessageBubbleProps, messageClasses } from "./bubbleProps.ts";
import { FailureLine, MetaLine } from "./MetaLine.tsx";
import { PROGRESS_CONTENT_KEY, ProgressMark } from "./ProgressMark.tsx";
import { Reactions } from "./Reactions.tsx";
import { SenderName, SenderPicture } from "./Sender.tsx";
import { ThreadBadge } from "./ThreadBadge.tsx";

/** One message of a chat or thread. Drawn anew only when its props change, so hand it stable handlers. */
export const MessageOrDeleted = memo(function MessageOrDeleted(props: MessageBubbleProps) {
  const { event, roomId, isOwn, groupPosition, showSender = true } = props;
  const isDirect = useRoomsStore((state) => state.rooms[roomId]?.isDirect === true);
  if (event.type !== "m.room.message" && event.type !== "m.room.encrypted") return null;

  const client = getClient();
  const own = isOwn ?? event.sender.toLowerCase() === client?.getUserId()?.toLowerCase();
  const besidePictures = !own && !isDirect;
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
  own: boolean;
  /** The row keeps room for its sender's picture. */
  besidePictures: boolean;
  named: boolean;
}

const PADDING_CLASSES = { "m.image": "has-picture", "m.video": "has-video", "m.file": "has-file", "m.audio": "" };

function MessageBubble(props: BubbleProps) {
  const { event: row, roomId, own, besidePictures, named, isPinned = false, isThreadContext: inThread = false } = props;
  const surface = useRef<HTMLDivElement>(null);
  const phone = useIsMobileLayout();
  const shown = useMemo(() => shownContentOf(row), [row]);
  const mentionsMe = useMentionsMe(row, shown, props.unreadMention === true && !own);

  const handlers = offeredHandlers(row, props, inThread);
  const content = readContent(row.content);
  const relation = content["m.relates_to"];
  // In a thread every reply points at the one before it, for clients that know no threads.
  const quotedId = !inThread || relation?.is_falling_back === false ? relation?.["m.in_reply_to"]?.event_id : undefined;
  const progressAt = content[PROGRESS_CONTENT_KEY] === true ? (shown.editedAt ?? row.timestamp) : undefined;
  const media = mediaKindOf(row);
  const failed = own && row.sendStatus === "failed";

  return (
    <ActionRow {...{ row, own, isPinned, handlers, surface, phone }} position={props.groupPosition}>
      {named && <SenderPicture roomId={roomId} userId={row.sender} />}
      {besidePictures && !named && <span className="space" />}
      <div className="content">
        {named && <SenderName roomId={roomId} userId={row.sender} />}
        <div
          ref={surface}
          className={classNames("bubble", media && PADDING_CLASSES[media], mentionsMe && "mentions-you")}
          tabIndex={phone ? undefined : 0}
          data-own={own}
        >
          {quotedId && <ReplyPreview key={quotedId} replyToEventId={quotedId} roomId={roomId} inThread={inThread} />}
          {mentionsMe && (
            <p className="bubble-line">
              <AtSign className="icon s12" aria-hidden />
              {translate("widgets.message.mentionsYou")}
            </p>
          )}
          {progressAt !== undefined && <ProgressMark key={progressAt} updatedAt={progressAt} />}
          {Boolean(content["com.wyndlark.forwarded"]) && (
            <p className="bubble-line quiet">
              <Forward className="icon s12" aria-hidden />
              {translate("widgets.message.forwarded")}
            </p>
          )}
          <MessageBody row={row} shown={shown} inThread={inThread} />
        </div>
        <MetaLine row={row} own={own} isPinned={isPinned} isEdited={shown.isEdited} progressAt={progressAt} />
        {failed && <FailureLine row={row} onDelete={handlers.onDelete} />}
        {row.reactions?.[0] && <Reactions row={row} onReact={handlers.onReact} />}
        {!inThread && <ThreadBadge roomId={roomId} rootId={row.eventId} onClick={() => handlers.onThread?.(row)} />}
      </div>
    </ActionRow>
  );
}

/** An edit may have taken the mention out again. */
function useMentionsMe(row: TimelineEvent, shown: ResolvedEdit, isUnreadMention: boolean): boolean {
  const myName = useProfileStore((state) => (isUnreadMention ? state.displayName : ""));
  if (!isUnreadMention) return false;
  const content = { ...row.content, body: shown.body, formatted_body: shown.formattedBody };
  return mentionsUser(content, getClient()?.getUserId(), myName);
}
