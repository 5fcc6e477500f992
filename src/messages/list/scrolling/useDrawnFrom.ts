import { useCallback, useState } from "react";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";

const ROWS_AT_A_TIME = 40;
/** Enough to fill the view above a row that stands in its centre. */
const ROWS_ABOVE_WANTED = 15;

/**
 * A chat may hold thousands of rows from an earlier visit, and drawing them all takes seconds. So it opens with its
 * latest rows, and draws the others when the user scrolls up or a place among them is wanted. What is drawn stays.
 */
export function useDrawnFrom(
  rows: readonly TimelineEvent[],
  wantedIds: readonly (string | null | undefined)[],
  covered: boolean | undefined,
  /** Is told of the rows that join the list because one among them is wanted. */
  onReachBack: (rows: readonly TimelineEvent[]) => void,
): { firstDrawn: number; drawOlder?: () => void } {
  // A time and not a row, since rows come and go.
  const [kept, setKept] = useState<number>();
  const timeAt = (index: number) => (index > 0 ? (rows[index]?.timestamp ?? -Infinity) : -Infinity);
  const indexAt = (time: number) =>
    Math.max(
      0,
      rows.findIndex((row) => row.timestamp >= time),
    );

  const planned = kept ?? timeAt(rows.length - ROWS_AT_A_TIME);
  let since = planned;
  const wanted = since === -Infinity ? -1 : rows.findIndex((row) => wantedIds.includes(row.eventId));
  if (wanted >= 0) since = Math.min(since, timeAt(wanted - ROWS_ABOVE_WANTED));
  // The search and the files tab load history by the hundred, for themselves.
  if (covered && since === -Infinity) since = rows[0]?.timestamp ?? since;
  const firstDrawn = indexAt(since);
  if (wanted >= 0 && since < planned) onReachBack(rows.slice(firstDrawn, indexAt(planned)));
  if (rows.length > 0 && since !== kept) setKept(since);

  const next = timeAt(firstDrawn - ROWS_AT_A_TIME);
  const drawOlder = useCallback(() => setKept(next), [next]);
  return { firstDrawn, drawOlder: firstDrawn > 0 ? drawOlder : undefined };
}
