import { useEffect, useLayoutEffect, useMemo, useState } from "react";
import { useStore } from "zustand";
import { useIgnoredGoalChanges } from "../../agents/goals/lines/useIgnoredGoalChanges.ts";
import { classNames } from "../../app/ui/classNames.ts";
import { useEventfulAbsence } from "../unread/absence.ts";
import { useFirstUnread } from "../unread/useFirstUnread.ts";
import { latestMessageAt, useJumpToUnread } from "../unread/useJumpToUnread.ts";
import { useUnreadMentions } from "../unread/useUnreadMentions.ts";
import { EarlierChat } from "./EarlierChat.tsx";
import { FloatingButton } from "./FloatingButton.tsx";
import { NoRows } from "./NoRows.tsx";
import { OlderRowsLine } from "./OlderRowsLine.tsx";
import { layOutRows, rowOfMarker } from "./rows/layOutRows.ts";
import { TimelineRows } from "./rows/TimelineRows.tsx";
import { useListedRows } from "./rows/useListedRows.ts";
import { useSteadyHandlers } from "./rows/useSteadyHandlers.ts";
import { createListController } from "./scrolling/listController.ts";
import { findRowElement } from "./scrolling/rowElements.ts";
import { scrollPlaces } from "./scrolling/scrollPlaces.ts";
import { useDrawnFrom } from "./scrolling/useDrawnFrom.ts";
import { useHeldRows } from "./scrolling/useHeldRows.ts";
import { useIsBelowView } from "./scrolling/useIsBelowView.ts";
import { useJumpToMessage } from "./scrolling/useJumpToMessage.ts";
import { usePositionReports } from "./scrolling/usePositionReports.ts";
import { useRowsToCome } from "./scrolling/useRowsToCome.ts";
import { useShowSent } from "./scrolling/useShowSent.ts";
import type { TimelineProps } from "./timelineProps.ts";

export function ChatTimeline(props: TimelineProps) {
  const { roomId, onLoadMore, onJumpTo, isLoadingMore = false, showLoadingOlder = isLoadingMore } = props;
  const [controller] = useState(() => createListController(roomId));
  const [savedPlace] = useState(() => scrollPlaces.get(roomId));
  const held = useHeldRows(props.events, () => (controller.view()?.scroller.scrollTop ?? 0) < 0);
  const { events: rows, lines } = useListedRows(roomId, held.rows);
  const returnedAt = useEventfulAbsence(rows, props.absence)?.until;
  const firstUnread = useFirstUnread(roomId, rows, returnedAt);
  const mentions = useUnreadMentions(roomId, rows.length, returnedAt);
  const handlers = useSteadyHandlers(props);

  const firstUnreadId = firstUnread.settled ? firstUnread.eventId : null;
  const ignoredChanges = useIgnoredGoalChanges(roomId);
  const layouts = useMemo(
    () => layOutRows(rows, { firstUnreadId, ignoredChanges }),
    [rows, firstUnreadId, ignoredChanges],
  );
  const markerId = rowOfMarker(layouts, firstUnread.eventId);
  const jumpTarget = useJumpToMessage(roomId, rows, (eventId) => {
    const view = controller.view();
    const row = view && findRowElement(view.rows, eventId);
    if (row) view.showInCentre(row, eventId);
    return row;
  });
  const wantedIds = [savedPlace?.id, markerId, jumpTarget];
  const { toCome, postpone } = useRowsToCome(rows, wantedIds, () => controller.store.getState().lastSeen);
  const { firstDrawn, drawOlder } = useDrawnFrom(rows, wantedIds, props.covered, postpone);

  const loading = isLoadingMore || held.holding;
  const { lacksUnread } = firstUnread;
  useLayoutEffect(() => {
    // Nobody waits any more for the rows up to where the chat was left.
    if (jumpTarget) controller.view()?.savedPlace.drop();
  }, [controller, jumpTarget]);
  useLayoutEffect(() => controller.drawn({ rowCount: rows.length, loading, onLoadMore, drawOlder, lacksUnread }));
  useShowSent(rows, () => controller.view()?.jumpToLatest());
  useEffect(() => controller.loadWhatIsLacking());
  usePositionReports(controller, props);

  const { onLoadAround } = props;
  const unread = useJumpToUnread({ roomId, controller, rows, firstUnread, markerId, onLoadAround, returnedAt });
  const mention = onJumpTo && mentions.next;
  const leadsDown = useIsBelowView(controller, rows, mention ? mention.eventId : unread && firstUnread.eventId);
  const announced = useStore(controller.store, (state) => state.announced);
  const startReached = useStore(controller.store, (state) => state.startReached);
  const failed = useStore(controller.store, (state) => state.failed);

  function openMention(): void {
    if (!mention) return;
    controller.view()?.touch();
    mentions.reach(mention.eventId);
    onJumpTo(mention.eventId, mention.threadId);
  }

  return (
    <div className="timeline-frame" ref={controller.attachFrame}>
      {rows.length === 0 ? (
        <NoRows
          roomId={roomId}
          searching={onLoadMore !== undefined && !startReached}
          failed={failed}
          writable={props.onReply !== undefined}
        />
      ) : (
        <>
          <div
            className="timeline-scroll"
            ref={controller.attachScroller}
            aria-busy={props.busy}
            data-testid="timeline-scroll"
          >
            <div className={classNames("timeline-content", (mention || unread) && "above-button")}>
              {startReached && <EarlierChat roomId={roomId} />}
              <OlderRowsLine loading={(showLoadingOlder && announced) || held.holding} failed={failed} />
              <TimelineRows
                roomId={roomId}
                layouts={layouts}
                firstDrawn={firstDrawn}
                toCome={toCome}
                lines={lines}
                markerId={markerId}
                markerSettled={firstUnread.settled}
                pinnedEventIds={props.pinnedEventIds}
                unreadMentions={mentions.unread}
                handlers={handlers}
                onLoadChatHistory={props.onLoadChatHistory}
              />
              {props.footer}
            </div>
          </div>
          <FloatingButton
            roomId={roomId}
            controller={controller}
            mentions={mention && { count: mentions.count, open: openMention }}
            unread={unread}
            leadsDown={leadsDown}
            latestAt={latestMessageAt(rows)}
          />
        </>
      )}
    </div>
  );
}
