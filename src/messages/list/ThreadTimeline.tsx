import { MessagesSquare } from "lucide-react";
import { useMemo, useRef } from "react";
import { useIgnoredGoalChanges } from "../../agents/goals/lines/useIgnoredGoalChanges.ts";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { translate } from "../../text/translate.ts";
import { NO_FIRST_UNREAD } from "../unread/firstUnreadSearch.ts";
import { useUnreadMentions } from "../unread/useUnreadMentions.ts";
import { layOutRows, rowOfMarker } from "./rows/layOutRows.ts";
import { TimelineRows } from "./rows/TimelineRows.tsx";
import { useListedRows } from "./rows/useListedRows.ts";
import { useSteadyHandlers } from "./rows/useSteadyHandlers.ts";
import { findRowElement } from "./scrolling/rowElements.ts";
import { useJumpToMessage } from "./scrolling/useJumpToMessage.ts";
import type { TimelineProps } from "./timelineProps.ts";

/** Grows with its rows and never scrolls itself. It shares the chat's room ID, so it keeps no place either. */
export function ThreadTimeline(props: TimelineProps) {
  const { roomId, dayAbove, firstUnread = NO_FIRST_UNREAD } = props;
  const { events: rows, lines } = useListedRows(roomId, props.events);
  const mentions = useUnreadMentions(roomId, rows.length);
  const handlers = useSteadyHandlers(props);
  const firstUnreadId = firstUnread.settled ? firstUnread.eventId : null;
  const ignoredChanges = useIgnoredGoalChanges(roomId);
  const layouts = useMemo(
    () => layOutRows(rows, { firstUnreadId, dayAbove, ignoredChanges }),
    [rows, firstUnreadId, dayAbove, ignoredChanges],
  );

  const box = useRef<HTMLDivElement>(null);
  useJumpToMessage(roomId, rows, (eventId) => {
    const list = box.current?.firstElementChild;
    const row = list ? findRowElement(list, eventId) : undefined;
    row?.scrollIntoView({ block: "center" });
    return row;
  });

  if (rows.length === 0) {
    return (
      <EmptyState
        icon={MessagesSquare}
        title={translate("widgets.timeline.noReplies")}
        description={translate("widgets.timeline.noRepliesHint")}
      />
    );
  }
  return (
    <div ref={box} className="timeline-content" data-testid="timeline-scroll">
      <TimelineRows
        roomId={roomId}
        layouts={layouts}
        lines={lines}
        markerId={rowOfMarker(layouts, firstUnread.eventId)}
        markerSettled={firstUnread.settled}
        pinnedEventIds={props.pinnedEventIds}
        unreadMentions={mentions.unread}
        handlers={handlers}
        isThreadContext
      />
      {props.footer}
    </div>
  );
}
