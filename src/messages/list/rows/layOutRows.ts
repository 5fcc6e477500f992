import { calendarDay } from "../../../app/values/calendarDay.ts";
import type { TimelineEvent } from "../../../chat/timeline/timelineEvent.ts";
import { isOldUndecryptable } from "../../rows/decryptionState.ts";
import { type GroupPosition, groupPosition } from "../groupPosition.ts";
import { isRequestAnswerRow } from "../isRequestAnswerRow.ts";

/** What a row draws, as far as its neighbours decide it. */
export interface RowLayout {
  row: TimelineEvent;
  /** Undrawn rows keep an empty element. */
  drawn: boolean;
  /** The row stands for so many old messages that can't be decrypted. */
  missing: number;
  position: GroupPosition;
  startsDay: boolean;
}

interface LayoutOptions {
  /** A fold must not swallow the unread line. */
  firstUnreadId: string | null;
  /** A thread's first reply stands under its root, which has the date. */
  inThread: boolean;
}

export function layOutRows(rows: readonly TimelineEvent[], { firstUnreadId, inThread }: LayoutOptions): RowLayout[] {
  const now = Date.now();
  let fold: RowLayout | undefined;
  let previousDay: number | undefined;
  const layouts = rows.map((row, index) => {
    const day = row.timestamp ? calendarDay(row.timestamp) : undefined;
    const dayChanged = index === 0 ? !inThread : previousDay !== undefined && previousDay !== day;
    previousDay = day;
    const startsDay = day !== undefined && dayChanged;
    const layout: RowLayout = { row, drawn: !isRequestAnswerRow(row), missing: 0, position: "standalone", startsDay };
    if (!isOldUndecryptable(row, now)) {
      fold = undefined;
    } else if (fold && !dayChanged && row.eventId !== firstUnreadId) {
      fold.missing += 1;
      layout.drawn = false;
    } else {
      fold = layout;
      layout.missing = 1;
    }
    return layout;
  });

  // Only what shows as a bubble can carry a run's name and picture.
  layouts
    .filter(({ drawn }) => drawn)
    .forEach((layout, index, drawn) => {
      layout.position = groupPosition(layout.row, bubbleOf(drawn[index - 1]), bubbleOf(drawn[index + 1]));
    });
  return layouts;
}

/** The row that shows the unread line: one that draws nothing hands it on. */
export function rowOfMarker(layouts: readonly RowLayout[], firstUnreadId: string | null): string | undefined {
  const first = firstUnreadId ? layouts.findIndex(({ row }) => row.eventId === firstUnreadId) : -1;
  return first < 0 ? undefined : layouts.find(({ drawn }, index) => index >= first && drawn)?.row.eventId;
}

const bubbleOf = (layout: RowLayout | undefined) => (layout?.missing === 0 ? layout.row : undefined);
