import type { ReactNode } from "react";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { MessageHandlers } from "../bubble/bubbleProps.ts";
import type { Absence } from "../unread/absence.ts";
import type { FirstUnread } from "../unread/firstUnreadSearch.ts";
import type { LoadReason } from "./scrolling/olderRows.ts";

export interface TimelineProps extends MessageHandlers {
  events: readonly TimelineEvent[];
  roomId: string;
  pinnedEventIds?: readonly string[];
  /** The replies of a thread, inside the thread's own scrolling box. */
  isThreadContext?: boolean;
  /** Of a thread: the number of the day whose date its root tells, or of today. */
  dayAbove?: number;
  /** Offered where old messages can't be decrypted. */
  onLoadChatHistory?: () => void;
  /** Answers false when nothing older exists. */
  onLoadMore?: (reason: LoadReason) => Promise<boolean>;
  onLoadAround?: (eventId: string) => Promise<unknown>;
  onJumpTo?: (eventId: string, threadId?: string) => void;
  onAtLatestChange?: (atLatest: boolean) => void;
  onLastSeenChange?: (eventId: string | null) => void;
  /** The first and the last row in view, when the view has moved or other rows are in it. */
  onRowsInView?: (firstId: string, lastId: string) => void;
  isLoadingMore?: boolean;
  /** Whether the user may be told of it; by default they may. */
  showLoadingOlder?: boolean;
  busy?: boolean;
  /** Something lies over the list. */
  covered?: boolean;
  /** The last while in which nobody looked at the list, which was open. */
  absence?: Absence;
  /** Of a thread, which has a mark of its own. */
  firstUnread?: Pick<FirstUnread, "eventId" | "settled">;
  footer?: ReactNode;
}
