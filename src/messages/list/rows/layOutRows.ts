import { findGoalRuns, type GoalRun } from "../../../agents/goals/lines/goalRuns.ts";
import { calendarDay } from "../../../app/values/calendarDay.ts";
import { isRequestAnswerRow } from "../../../model/cards/isRequestAnswerRow.ts";
import { isGoalUpdateContent } from "../../../model/goals/goalContent.ts";
import { isOldUndecryptable } from "../../../model/messages/content/decryptionState.ts";
import { type GroupPosition, groupPosition } from "../../../model/messages/groupPosition.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../../model/topics/topicContent.ts";
import { parseTopicUpdate } from "../../../model/topics/topicUpdate.ts";

/** What a row draws, as far as its neighbours decide it. */
export interface RowLayout {
  row: TimelineEvent;
  /** Undrawn rows keep an empty element. */
  drawn: boolean;
  /** The row stands for so many old messages that can't be decrypted. */
  missing: number;
  /** The changes of a goal that the row tells in place of a bubble. */
  goalRun?: GoalRun;
  /** The row tells in a line what was changed about a topic. */
  changesTopic: boolean;
  position: GroupPosition;
  startsDay: boolean;
}

interface LayoutOptions {
  /** A fold must not swallow the unread line. */
  firstUnreadId: string | null;
  /** The number of the day whose date stands above the first row already. */
  dayAbove?: number;
  /** Changes that their goals take no notice of. */
  ignoredChanges?: ReadonlySet<string>;
}

const NONE: ReadonlySet<string> = new Set();

export function layOutRows(rows: readonly TimelineEvent[], options: LayoutOptions): RowLayout[] {
  const { firstUnreadId, dayAbove, ignoredChanges = NONE } = options;
  const now = Date.now();
  const goalRuns = findGoalRuns(rows, ignoredChanges);
  let fold: RowLayout | undefined;
  let previousDay = dayAbove;
  const layouts = rows.map((row, index) => {
    const day = row.timestamp ? calendarDay(row.timestamp) : undefined;
    const dayChanged = previousDay === undefined ? index === 0 : previousDay !== day;
    previousDay = day;
    const startsDay = day !== undefined && dayChanged;
    const goalRun = goalRuns.get(row);
    const changesTopic = !goalRun && Boolean(row.content[TOPIC_UPDATE_CONTENT_KEY]);
    const layout: RowLayout = {
      row,
      drawn: isDrawn(row, goalRun),
      missing: 0,
      goalRun,
      changesTopic,
      position: "standalone",
      startsDay,
    };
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

  // Only what shows as a bubble can carry a run's name and picture, and only a line those of further lines.
  layouts
    .filter(({ drawn }) => drawn)
    .forEach((layout, index, drawn) => {
      layout.position = groupPosition(layout.row, alike(layout, drawn[index - 1]), alike(layout, drawn[index + 1]));
    });
  return layouts;
}

/** The row that shows the unread line: one that draws nothing hands it on. */
export function rowOfMarker(layouts: readonly RowLayout[], firstUnreadId: string | null): string | undefined {
  const first = firstUnreadId ? layouts.findIndex(({ row }) => row.eventId === firstUnreadId) : -1;
  return first < 0 ? undefined : layouts.find(({ drawn }, index) => index >= first && drawn)?.row.eventId;
}

const isLine = ({ goalRun, changesTopic }: RowLayout): boolean => changesTopic || goalRun !== undefined;

const alike = (layout: RowLayout, other: RowLayout | undefined) =>
  other?.missing === 0 && isLine(other) === isLine(layout) ? other.row : undefined;

/** A change of which nothing can be understood has no line. */
function isDrawn(row: TimelineEvent, goalRun: GoalRun | undefined): boolean {
  const { content } = row;
  if (isGoalUpdateContent(content)) return goalRun !== undefined;
  if (content[TOPIC_UPDATE_CONTENT_KEY]) return parseTopicUpdate(content) !== null;
  return !isRequestAnswerRow(row);
}
