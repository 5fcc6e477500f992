import { type RefObject, useEffect, useState } from "react";
import { useLocation } from "react-router";
import { roomIdOfPath } from "../../../app/links/chatPath.ts";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import { useNow } from "../../../app/waiting/useNow.ts";
import { ChatListRow, type RowActions } from "../rows/ChatListRow.tsx";
import type { ListEntry } from "./arrangeRows.ts";

/** As the styles have them. */
const HEIGHTS = { heading: 28, row: 60, phoneRow: 68 };
/** Drawn beyond both edges: for a quick scroll, for the Tab key, and for the few special rows above the chats. */
const MARGIN_PX = 360;
/** Scrolling by less draws nothing anew. */
const STEP_PX = 120;
const CLOCK_MS = 60_000;

interface RowsInSightProps {
  entries: readonly ListEntry[];
  scroller: RefObject<HTMLElement | null>;
  /** Where the scroller stands, or is about to. */
  startAt: number;
  actions: RowActions;
}

/** Draws only what can be seen of a list of any length, and keeps the room for the rest free. */
export function RowsInSight({ entries, scroller, startAt, actions }: RowsInSightProps) {
  const rowHeight = useIsMobileLayout() ? HEIGHTS.phoneRow : HEIGHTS.row;
  const activeRoomId = roomIdOfPath(useLocation().pathname);
  const now = useNow(CLOCK_MS);
  const { top, height } = useSight(scroller, startAt);

  const heightOf = (entry: ListEntry) => ("heading" in entry ? HEIGHTS.heading : rowHeight);
  const drawn: ListEntry[] = [];
  let above = 0;
  let total = 0;
  for (const entry of entries) {
    total += heightOf(entry);
    if (total < top - MARGIN_PX) above = total;
    else if (total < top + height + MARGIN_PX) drawn.push(entry);
  }

  return (
    <div style={{ height: total, paddingTop: above }}>
      {drawn.map((entry) =>
        "heading" in entry ? (
          <h3 key={entry.over} className="caption cut">
            {entry.heading}
          </h3>
        ) : (
          <ChatListRow
            key={entry.roomId}
            room={entry}
            active={entry.roomId === activeRoomId}
            now={now}
            actions={actions}
          />
        ),
      )}
    </div>
  );
}

const inSteps = (pixels: number) => pixels - (pixels % STEP_PX);

/** The list is never higher than the window. */
function useSight(scroller: RefObject<HTMLElement | null>, startAt: number) {
  const [top, setTop] = useState(inSteps(startAt));
  const [height, setHeight] = useState(innerHeight);
  useEffect(() => {
    const list = scroller.current;
    const measure = () => {
      setTop(inSteps(list?.scrollTop ?? 0));
      setHeight(innerHeight);
    };
    if (startAt > 0) measure();
    list?.addEventListener("scroll", measure, { passive: true });
    addEventListener("resize", measure);
    return () => {
      list?.removeEventListener("scroll", measure);
      removeEventListener("resize", measure);
    };
  }, [scroller, startAt]);
  return { top, height };
}
