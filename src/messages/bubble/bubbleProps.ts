import { classNames } from "../../app/ui/classNames.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { GroupPosition } from "../../model/messages/groupPosition.ts";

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

const POSITION_CLASSES = { standalone: "alone", first: "first run", middle: "middle run", last: "last" };

/** The side of a row, the corners of its bubble, and the room below it. */
export function messageClasses(own: boolean, position: GroupPosition = "standalone"): string {
  return classNames("message", own && "own", POSITION_CLASSES[position]);
}
