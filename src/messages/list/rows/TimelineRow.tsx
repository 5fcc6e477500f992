import { memo } from "react";
import { RequestCardRow } from "../../../agents/cards/view/RequestCardRow.tsx";
import { GoalChangeLine } from "../../../agents/goals/lines/GoalChangeLine.tsx";
import type { GoalRun } from "../../../agents/goals/lines/goalRuns.ts";
import { TopicChangeLine } from "../../../agents/topics/lines/TopicChangeLine.tsx";
import { parseAgentRequest } from "../../../model/cards/agentRequest.ts";
import type { GroupPosition } from "../../../model/messages/groupPosition.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import type { MessageHandlers } from "../../bubble/bubbleProps.ts";
import { MessageOrDeleted } from "../../bubble/MessageBubble.tsx";
import { RowBoundary } from "../../bubble/RowBoundary.tsx";
import { CallTile } from "../../calls/CallTile.tsx";
import { MissingMessagesRow } from "../../systemLines/MissingMessagesRow.tsx";
import { UnreadMarker } from "../../unread/UnreadMarker.tsx";
import { GapLine } from "./GapLine.tsx";

interface TimelineRowProps {
  row: TimelineEvent;
  roomId: string;
  position: GroupPosition;
  /** The date above the first row of a day. */
  day?: string;
  marker?: "line" | "spot";
  missing: number;
  goalRun?: GoalRun;
  changesTopic: boolean;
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
      {row.gapBelow && <GapLine />}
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
  if (props.goalRun) return <GoalChangeLine roomId={roomId} run={props.goalRun} showPicture={showSender} />;
  if (props.changesTopic) return <TopicChangeLine row={row} showPicture={showSender} />;
  if (!isOwn && row.type === "m.room.message" && parseAgentRequest(row.content)) {
    return <RequestCardRow event={row} position={position} showSender={showSender} />;
  }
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
