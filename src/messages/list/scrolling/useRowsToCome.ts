import { useEffect, useEffectEvent, useState } from "react";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

/** Enough to fill the view and more, whether a row stands at its top or in its centre. */
const ROWS_AROUND_WANTED = 30;
const ROWS_AT_A_TIME = 20;
const PAUSE_MS = 20;

interface RowsToCome {
  /** Rows that only take up room so far. */
  toCome: ReadonlySet<string>;
  /** To be called while drawing, with rows that join the list. */
  postpone(rows: readonly TimelineEvent[]): void;
}

/**
 * Thousands of rows may lie between a wanted row and the latest ones. They are drawn a few at a time, with the page
 * free in between, beginning with those nearest to the row that `lastSeen` names.
 */
export function useRowsToCome(
  rows: readonly TimelineEvent[],
  wantedIds: readonly (string | null | undefined)[],
  lastSeen: () => string | null,
): RowsToCome {
  const [toCome, setToCome] = useState<ReadonlySet<string>>(new Set());
  const ids = toCome.size > 0 ? rows.map((row) => row.eventId) : [];

  const due = wantedIds
    .map((id) => ids.indexOf(id ?? ""))
    .filter((index) => index >= 0)
    .flatMap((index) => ids.slice(Math.max(0, index - ROWS_AROUND_WANTED), index + ROWS_AROUND_WANTED))
    .filter((id) => toCome.has(id));
  if (due.length > 0) setToCome(new Set([...toCome].filter((id) => !due.includes(id))));

  const drawNearest = useEffectEvent(() => {
    const seen = ids.indexOf(lastSeen() ?? "");
    const waiting = ids.flatMap((id, index) => (toCome.has(id) ? { id, distance: Math.abs(index - seen) } : []));
    const further = waiting.toSorted((one, other) => one.distance - other.distance).slice(ROWS_AT_A_TIME);
    setToCome(new Set(further.map(({ id }) => id)));
  });
  useEffect(() => {
    if (toCome.size === 0) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const frame = requestAnimationFrame(() => (timer = setTimeout(drawNearest, PAUSE_MS)));
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [toCome]);

  return { toCome, postpone: (more) => setToCome((known) => new Set([...known, ...more.map((row) => row.eventId)])) };
}
