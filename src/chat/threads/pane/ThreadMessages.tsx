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
import { threadUnreadFrom } from "../../../model/threads/unread/threadReadMarks.ts";
import { useThreadInfo } from "../../../model/threads/useThreadInfo.ts";
import { markThreadRead } from "../../../rooms/readState/moveThreadMarks.ts";
import { translate } from "../../../text/translate.ts";
import { usePinnedEventIds } from "../../pins/pinnedEventsStore.ts";
import type { ThreadRows } from "./useThreadRows.ts";
import { useThreadScroll } from "./useThreadScroll.ts";

interface ThreadMessagesProps extends MessageHandlers {
  roomId: string;
  rootId: string;
  rows: ThreadRows;
}

/** A thread's root and replies. What is shown here counts as read. */
export function ThreadMessages({ roomId, rootId, rows: { root, replies }, ...handlers }: ThreadMessagesProps) {
  const me = getClient()?.getUserId();
  const pinnedIds = usePinnedEventIds(roomId);
  const isListed = useThreadsStore((state) => state.getThread(roomId, rootId) !== undefined);
  const { replyCount } = useThreadInfo(roomId, rootId);
  const goal = useGoal(roomId, rootId);
  // Of a goal, its changes aren't counted.
  const count = goal?.messages ?? replyCount;
  const status = useThreadsStore((state) => state.getFetchStatus(roomId, rootId));

  const [readAtOpening] = useState(() => threadUnreadFrom(roomId, rootId));
  const firstUnread = readAtOpening
    ? replies.find((row) => row.sender !== me && row.timestamp > readAtOpening)
    : undefined;
  const last = replies.at(-1);
  const { areaRef, offer, toUnread, toFirst, toLatest } = useThreadScroll({
    firstUnreadId: firstUnread?.eventId,
    loading: status === "idle" || status === "loading",
    lastId: last?.stableId ?? last?.eventId,
    lastIsOwn: last?.sender === me,
  });

  const today = useToday();
  const dayAbove = root ? calendarDay(root.timestamp) : today;
  const date = root && dayAbove !== today && dayLabel(root.timestamp, today);

  const newest = Math.max(root?.timestamp ?? 0, replies.findLast((row) => !row.sendStatus)?.timestamp ?? 0);
  const covered = useFileViewerStore((viewer) => viewer.file?.roomId === roomId);
  useEffect(() => {
    if (covered) return;
    // The next reply, or the next visit, marks it again.
    markThreadRead(roomId, rootId, newest).catch(() => undefined);
  }, [roomId, rootId, newest, covered]);

  return (
    <div className="relative min-h-0 flex-1">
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
