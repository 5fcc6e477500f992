/*
 * Walks over the entries once, adds up their heights and draws those near the visible part. The
 * full height and the padding stand in for the rest, so the scroll offsets stay right. This holds
 * only as long as the drawn rows are as tall as `heightOf` says.
 */
import { Fragment, type ReactNode, type RefObject } from "react";
import { useLocation } from "react-router";
import { roomIdOfPath } from "../../../app/links/chatPath.ts";
import { MARGIN_PX, useSight } from "../../../app/ui/useSight.ts";
import { useNow } from "../../../app/waiting/useNow.ts";
import { ChatListRow, type RowActions } from "../rows/ChatListRow.tsx";
import type { ListEntry, SpecialRow } from "./arrangeRows.ts";
import { heightOf, keyOf } from "./steadyRows.ts";

const CLOCK_MS = 60_000;

interface RowsInSightProps {
  entries: readonly ListEntry[];
  scroller: RefObject<HTMLElement | null>;
  /** Where the scroller stands, or is about to. */
  startAt: number;
  actions: RowActions;
  drawSpecial(row: SpecialRow): ReactNode;
}

/** Draws only what can be seen of a list of any length, and keeps the room for the rest free. */
export function RowsInSight({ entries, scroller, startAt, actions, drawSpecial }: RowsInSightProps) {
  const activeRoomId = roomIdOfPath(useLocation().pathname);
  const now = useNow(CLOCK_MS);
  const { top, height, rowHeight } = useSight(scroller, startAt);

  const drawn: ListEntry[] = [];
  let above = 0;
  let total = 0;
  // With rows of 60, a top of 600, a height of 300 and a margin of 100, the first eight end before
  // 500 and become 480 of padding; rows 9 to 16 are drawn. The loop still runs to the end, as
  // `total` must cover the whole list.
  for (const entry of entries) {
    total += heightOf(entry, rowHeight);
    if (total < top - MARGIN_PX) above = total;
    else if (total < top + height + MARGIN_PX) drawn.push(entry);
  }

  const draw = (entry: ListEntry) => {
    if ("gone" in entry) return <div style={{ height: rowHeight }} />;
    if ("row" in entry) return drawSpecial(entry.row);
    if ("heading" in entry) return <h3 className="caption cut">{entry.heading}</h3>;
    return <ChatListRow room={entry} active={entry.roomId === activeRoomId} now={now} actions={actions} />;
  };
  return (
    <div style={{ height: total, paddingTop: above }}>
      {drawn.map((entry) => (
        <Fragment key={keyOf(entry)}>{draw(entry)}</Fragment>
      ))}
    </div>
  );
}
