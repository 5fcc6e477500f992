import { useEffect, useEffectEvent, useState } from "react";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

const HOLD_ROWS_MAX_MS = 800;

type Rows = readonly TimelineEvent[];

/** Keeps older rows back while the list is pulled past its top: there the view can't be moved to make up for them. */
export function useHeldRows(rows: Rows, isPulled: () => boolean): { rows: Rows; holding: boolean } {
  const [shown, setShown] = useState(rows);
  const gotOlder = rows.length > shown.length && rows.at(-1)?.eventId === shown.at(-1)?.eventId;
  const holding = gotOlder && isPulled();
  if (!holding && rows !== shown) setShown(rows);

  const releaseIfDue = useEffectEvent((since: number) => {
    const due = !isPulled() || performance.now() - since > HOLD_ROWS_MAX_MS;
    if (due) setShown(rows);
    return due;
  });
  useEffect(() => {
    if (!holding) return;
    const since = performance.now();
    let frame = requestAnimationFrame(function check() {
      if (!releaseIfDue(since)) frame = requestAnimationFrame(check);
    });
    return () => cancelAnimationFrame(frame);
  }, [holding]);

  return { rows: holding ? shown : rows, holding };
}
