import type { GroupPosition } from "../../model/messages/groupPosition.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

/** A handler that isn't given takes its controls along. */
export interface MessageHandlers {
  onReact?: (eventId: string, key: string) => void;
  onReply?: (row: TimelineEvent) => void;
  onThread?: (row: TimelineEvent) => void;
  onDelete?: (eventId: string) => void;
  onEdit?: (row: TimelineEvent) => void;
  onPin?: (roomId: string, eventId: string) => void;
}

export interface MessageBubbleProps extends MessageHandlers {
  event: TimelineEvent;
  roomId: string;
  isOwn?: boolean;
  /** False for rows that continue a run of one sender. */
  showSender?: boolean;
  groupPosition?: GroupPosition;
  isPinned?: boolean;
  isThreadContext?: boolean;
  unreadMention?: boolean;
}
