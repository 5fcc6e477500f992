import type { RefObject } from "react";
import { useLocation } from "react-router";
import { roomIdOfPath } from "../../../app/links/chatPath.ts";
import { HEIGHTS, MARGIN_PX, useSight } from "../../../app/ui/useSight.ts";
import { useNow } from "../../../app/waiting/useNow.ts";
import { ChatListRow, type RowActions } from "../rows/ChatListRow.tsx";
import type { ListEntry } from "./arrangeRows.ts";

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
  const activeRoomId = roomIdOfPath(useLocation().pathname);
  const now = useNow(CLOCK_MS);
  const { top, height, rowHeight } = useSight(scroller, startAt);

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
