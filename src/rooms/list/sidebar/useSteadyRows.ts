import { type RefObject, useLayoutEffect, useRef, useState } from "react";
import { pausePresses } from "../../../app/ui/pausePresses.ts";
import { HEIGHTS } from "../../../app/ui/useSight.ts";
import { useIsMobileLayout } from "../../../app/ui/useIsMobileLayout.ts";
import type { ListEntry } from "./arrangeRows.ts";
import { keepOrder, keyOf, shiftInSight } from "./steadyRows.ts";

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
    if (before.rows === rows || before.listId !== listId) return;
    const top = scrollTop();
    if (top <= 0) {
      // At its top, the list shows what is new. A finger gives no sign before it presses.
      const list = scroller.current?.firstElementChild;
      if (list && hasPushedAll(before.rows, rows)) pausePresses(list);
      return;
    }
    const shift = shiftInSight(before.rows, rows, { top, height: innerHeight, rowHeight });
    if (shift !== 0) scroller.current?.scrollBy({ top: shift, behavior: "instant" });
  });
  return rows;
}

/** Whether a row above the chats has come or gone, as it does by itself. */
function hasPushedAll([before]: readonly ListEntry[], [now]: readonly ListEntry[]): boolean {
  if (!before || !now || keyOf(before) === keyOf(now)) return false;
  return "row" in before || "row" in now;
}
