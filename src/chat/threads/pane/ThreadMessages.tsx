/*
 * Draws the scrolling body of an open thread: the root, a rule with the reply count, the replies
 * as a timeline, and floating buttons to jump with. The rows come from the parent, while stores
 * add counts, loading status and pins. useUnreadReplies finds the first unread reply, and
 * useThreadScroll takes its id to place the view and to say which buttons are worth showing. An
 * effect marks the thread as seen while the user looks at it, and useAttention is given onReturn
 * so that the unread replies can be worked out anew when they come back.
 */
import { ArrowDown, ArrowUp, type LucideIcon } from "lucide-react";
import { useEffect, useState } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { calendarDay } from "../../../app/values/calendarDay.ts";
import { leaveFocus } from "../../../media/composer/leaveFocus.ts";
import type { MessageHandlers } from "../../../messages/bubble/bubbleProps.ts";
import { MessageOrDeleted } from "../../../messages/bubble/MessageBubble.tsx";
import { dayLabel } from "../../../messages/list/rows/dayLabel.ts";
import { useToday } from "../../../messages/list/rows/useToday.ts";
import { Timeline } from "../../../messages/list/Timeline.tsx";
import { useFileViewerStore } from "../../../model/files/fileViewerStore.ts";
import { useGoal } from "../../../model/goals/useGoals.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { useThreadInfo } from "../../../model/threads/useThreadInfo.ts";
import { noteThreadSeen } from "../../../rooms/readState/noteSeen.ts";
import { translate } from "../../../text/translate.ts";
import { usePinnedEventIds } from "../../pins/pinnedEventsStore.ts";
import { useAttention } from "../../receipts/attention.ts";
import type { ThreadRows } from "./useThreadRows.ts";
import { useThreadScroll } from "./useThreadScroll.ts";
import { useUnreadReplies } from "./useUnreadReplies.ts";

/**
 * The replies get all of these handlers, the root only onReact, onReply and onPin.
 */
interface ThreadMessagesProps extends MessageHandlers {
  roomId: string;
  rootId: string;
  rows: ThreadRows;
}

/** A thread's root and replies. */
export function ThreadMessages({ roomId, rootId, rows: { root, replies }, ...handlers }: ThreadMessagesProps) {
  const me = getClient()?.getUserId();
  const pinnedIds = usePinnedEventIds(roomId);
  // The selector gives a boolean, so this subscription causes a redraw only when the thread enters
  // or leaves the store. A listed thread that is no goal shows its rule even with 0 replies.
  const isListed = useThreadsStore((state) => state.getThread(roomId, rootId) !== undefined);
  const { replyCount } = useThreadInfo(roomId, rootId);
  const goal = useGoal(roomId, rootId);
  // Of a goal, its changes aren't counted.
  const count = goal?.messages ?? replyCount;
  const status = useThreadsStore((state) => state.getFetchStatus(roomId, rootId));

  // Idle counts as loading. With false here useThreadScroll would end its opening phase, and
  // unread replies that come with the first load would no longer bring the view to them.
  const loading = status === "idle" || status === "loading";
  const unread = useUnreadReplies(roomId, rootId, replies);
  const last = replies.at(-1);
  // The hook takes a changed lastId for a new last reply and may move the view. Hence the stable
  // id goes first, and the event id serves only where there is none.
  const { areaRef, offer, toUnread, toFirst, toLatest } = useThreadScroll({
    firstUnreadId: unread.firstId,
    loading,
    lastId: last?.stableId ?? last?.eventId,
    lastIsOwn: last?.sender === me,
  });

  const today = useToday();
  // The day that stands above the replies: the root's own, or today as long as there is no root.
  const dayAbove = root ? calendarDay(root.timestamp) : today;
  // A root of today gets no date rule, and neither does a missing one.
  const date = root && dayAbove !== today && dayLabel(root.timestamp, today);

  // The time up to which the thread counts as seen. Rows with a sendStatus are passed over: with
  // replies at 100 and 200, and one at 300 that has a sendStatus, a root at 50 gives 200. Without
  // such replies the root's time counts, and without a root 0.
  const newest = Math.max(root?.timestamp ?? 0, replies.findLast((row) => !row.sendStatus)?.timestamp ?? 0);
  // Only a file of this room covers the thread. With no file open the left side is undefined,
  // which equals no room id.
  const covered = useFileViewerStore((viewer) => viewer.file?.roomId === roomId);
  // State and not a ref: setting it renders again, so useAttention gets the element once it is
  // mounted and isn't left with null.
  const [pane, setPane] = useState<HTMLElement | null>(null);
  const isLooking = useAttention(roomId, pane, !covered, unread.onReturn);
  useEffect(() => {
    // This runs for each later newest while the user looks on, and catches up when isLooking turns
    // true again.
    if (isLooking) noteThreadSeen(roomId, rootId, newest);
  }, [roomId, rootId, newest, isLooking]);

  return (
    <div className="relative min-h-0 flex-1" ref={setPane}>
      <div ref={areaRef} className="thread-scroll" data-testid="thread-scroll">
        <div>
          {date && <div className="rule">{date}</div>}
          {root && (
            <div data-testid="thread-root-message" data-event-id={rootId}>
              <MessageOrDeleted
                event={root}
                roomId={roomId}
                isOwn={root.sender === me}
                showSender
                groupPosition="standalone"
                isThreadContext
                isPinned={pinnedIds.includes(rootId)}
                onReact={handlers.onReact}
                onReply={handlers.onReply}
                onPin={handlers.onPin}
              />
            </div>
          )}
          {(count > 0 || (isListed && !goal)) && (
            <div className="rule">{translate("chats.threads.replies", { count })}</div>
          )}
          <Timeline
            events={replies}
            roomId={roomId}
            isThreadContext
            dayAbove={dayAbove}
            firstUnread={
              unread.firstId && unread.hasWaited ? { eventId: unread.firstId, settled: !loading } : undefined
            }
            pinnedEventIds={pinnedIds}
            {...handlers}
          />
        </div>
      </div>
      <div className="absolute right-4 bottom-4 flex flex-col items-end gap-2">
        {offer.unread && (
          <button
            type="button"
            className="float"
            onMouseDown={leaveFocus}
            onClick={toUnread}
            data-testid="button-thread-jump-to-unread"
          >
            {translate("chats.jumpToUnread")}
          </button>
        )}
        {offer.first && !offer.unread && (
          <RoundButton
            icon={ArrowUp}
            label={translate("chats.toFirst")}
            onClick={toFirst}
            testId="button-thread-scroll-to-top"
          />
        )}
        {offer.latest && (
          <RoundButton
            icon={ArrowDown}
            label={translate("chats.toLatest")}
            onClick={toLatest}
            testId="button-thread-scroll-to-latest"
          />
        )}
      </div>
    </div>
  );
}

interface RoundButtonProps {
  icon: LucideIcon;
  /**
   * Read out by screen readers as the button's name, since the icon is hidden from them.
   */
  label: string;
  onClick: () => void;
  testId: string;
}

function RoundButton({ icon: Icon, label, onClick, testId }: RoundButtonProps) {
  return (
    <button
      type="button"
      className="float round"
      aria-label={label}
      onMouseDown={leaveFocus}
      onClick={onClick}
      data-testid={testId}
    >
      <Icon className="icon" aria-hidden />
    </button>
  );
}
