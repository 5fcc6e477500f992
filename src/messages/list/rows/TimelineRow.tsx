import { memo } from "react";
import type { TimelineEvent } from "../../../chat/timeline/timelineEvent.ts";
import type { MessageHandlers } from "../../bubble/bubbleProps.ts";
import { MessageOrDeleted } from "../../bubble/MessageBubble.tsx";
import { RowBoundary } from "../../bubble/RowBoundary.tsx";
import { CallTile } from "../../calls/CallTile.tsx";
import { MissingMessagesRow } from "../../systemLines/MissingMessagesRow.tsx";
import { UnreadMarker } from "../../unread/UnreadMarker.tsx";
import type { GroupPosition } from "../groupPosition.ts";

interface TimelineRowProps {
  row: TimelineEvent;
  roomId: string;
  position: GroupPosition;
  /** The date above the first row of a day. */
  day?: string;
  marker?: "line" | "spot";
  missing: number;
  systemLine?: string;
  isOwn: boolean;
  isPinned: boolean;
  unreadMention: boolean;
  isThreadContext: boolean;
  handlers: MessageHandlers;
  onLoadChatHistory?: () => void;
}

export const TimelineRow = memo(function TimelineRow(props: TimelineRowProps) {
  const { row, day, marker } = props;
  return (
    <div className="timeline-row" data-event-id={row.eventId}>
      {day && <div className="rule">{day}</div>}
      {marker && <UnreadMarker settled={marker === "line"} />}
      <div>
        <RowBoundary resetKey={row}>
          <RowContent {...props} />
        </RowBoundary>
      </div>
    </div>
  );
});

function RowContent(props: TimelineRowProps) {
  const { row, roomId, position, missing, systemLine, isOwn } = props;
  if (missing > 0) return <MissingMessagesRow count={missing} onLoad={props.onLoadChatHistory} />;
  if (systemLine !== undefined) {
    return (
      <p className="system" data-testid="system-line">
        {systemLine}
      </p>
    );
  }
  const showSender = position === "standalone" || position === "first";
  if (row.type.startsWith("m.call.")) return <CallTile event={row} roomId={roomId} isOwn={isOwn} />;
  return (
    <MessageOrDeleted
      event={row}
      roomId={roomId}
      isOwn={isOwn}
      showSender={showSender}
      groupPosition={position}
      isPinned={props.isPinned}
      isThreadContext={props.isThreadContext}
      unreadMention={props.unreadMention}
      {...props.handlers}
    />
  );
}
