import { calendarDay } from "../../app/values/calendarDay.ts";
import { isRequestAnswerRow } from "../../model/cards/isRequestAnswerRow.ts";
import { isOldUndecryptable } from "../../model/messages/content/decryptionState.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { buildSystemLines } from "../systemLines/buildSystemLines.ts";
import type { LineContext } from "../systemLines/lineContext.ts";

/** How many rows the user gets to see of these: what paging goes by. */
export function countTimelineRows(rows: readonly TimelineEvent[], context: LineContext): number {
  let count = 0;
  let dayOfFold: number | undefined;
  for (const row of buildSystemLines(rows, context).events) {
    if (isRequestAnswerRow(row)) continue;
    const day = isOldUndecryptable(row) ? calendarDay(row.timestamp) : undefined;
    if (day === undefined || day !== dayOfFold) count += 1;
    dayOfFold = day;
  }
  return count;
}
