import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { HEIGHTS } from "../../../app/ui/useSight.ts";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import type { ListEntry } from "./arrangeRows.ts";
import { keepOrder, shiftInSight } from "./steadyRows.ts";

interface SteadyRowsOptions {
  /** Another one has rows of its own. */
  listId: string;
  scroller: RefObject<HTMLElement | null>;
  /** As of its last scroll event: a measurement would lay out the page at every message. */
  scrollTop(): number;
  /** Nothing may move now. */
  held: boolean;
}

/** Every message brings its chat to the top. The answer holds the rows that are being looked at in their places. */
export function useSteadyRows(entries: readonly ListEntry[], options: SteadyRowsOptions): readonly ListEntry[] {
  const { listId, scroller, scrollTop, held } = options;
  const [last, setLast] = useState({ entries, listId, held, rows: entries });
  let { rows } = last;
  if (entries !== last.entries || listId !== last.listId || held !== last.held) {
    rows = held && listId === last.listId ? keepOrder(rows, entries) : entries;
    setLast({ entries, listId, held, rows });
  }

  const rowHeight = useIsMobileLayout() ? HEIGHTS.phoneRow : HEIGHTS.row;
  const drawn = useRef({ listId, rows });
  useLayoutEffect(() => {
    const before = drawn.current;
    drawn.current = { listId, rows };
    const top = scrollTop();
    // At its top, the list shows what is new.
    if (top <= 0 || before.rows === rows || before.listId !== listId) return;
    const shift = shiftInSight(before.rows, rows, { top, height: innerHeight, rowHeight });
    if (shift !== 0) scroller.current?.scrollBy({ top: shift, behavior: "instant" });
  });
  return rows;
}
