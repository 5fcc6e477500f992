import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";
import { threadKey, type TimelineEvent } from "./timelineEvent.ts";
import { useTimelineStore } from "./timelineStore.ts";

const rowsOf = (key: string) => useTimelineStore.getState().getTimeline(key);
const isRow = (row: TimelineEvent, id: string) => row.eventId === id || row.stableId === id;

/** The lists that the store holds of a room: its own, and those of its threads. */
export function timelineKeysOf(roomId: string): string[] {
  const threadPrefix = threadKey(roomId, "");
  return Object.keys(useTimelineStore.getState().timelines).filter(
    (key) => key === roomId || key.startsWith(threadPrefix),
  );
}

/** By event ID or transaction ID, in the room or any of its threads. */
export const findRow = (roomId: string, id: string): TimelineEvent | undefined =>
  findWhere(roomId, (row) => isRow(row, id));

/** The message whose words are those of this edit. */
export const findEditedRow = (roomId: string, editId: string): TimelineEvent | undefined =>
  findWhere(roomId, (row) => row.editedContent?.eventId === editId);

function findWhere(roomId: string, isWanted: (row: TimelineEvent) => boolean): TimelineEvent | undefined {
  for (const key of timelineKeysOf(roomId)) {
    const found = rowsOf(key).find(isWanted);
    if (found) return found;
  }
  return undefined;
}

/** The latest that the server has, in the room or any of its threads. */
export function findNewestRow(roomId: string): TimelineEvent | undefined {
  const last = timelineKeysOf(roomId).map((key) => rowsOf(key).findLast(({ sendStatus }) => !sendStatus));
  return last.reduce((newest, row) => (row && row.timestamp > (newest?.timestamp ?? 0) ? row : newest), undefined);
}

/** Of the rows in the room and its threads whose event IDs begin so. */
export function findRowIds(roomId: string, start: string): string[] {
  return timelineKeysOf(roomId).flatMap((key) =>
    rowsOf(key).flatMap(({ eventId }) => (eventId.startsWith(start) ? eventId : [])),
  );
}

/**
 * Passes every row of a room and its threads through `change`, for subscribers in one step. The answer is the row
 * itself, what takes its place, or nothing to remove it.
 */
export function changeRows(roomId: string, change: (row: TimelineEvent) => TimelineEvent | undefined): void {
  const lists = timelineKeysOf(roomId).map((key) => [key, rowsOf(key).flatMap((row) => change(row) ?? [])] as const);
  useTimelineStore.getState().replaceTimelines(new Map(lists));
}

/** The row keeps its place. A field named without a value is removed, and a content replaces the old one. */
export function updateRowEverywhere(roomId: string, id: string, updates: Partial<TimelineEvent>): void {
  changeRows(roomId, (row) => (isRow(row, id) ? withoutEmptyFields({ ...row, ...updates }) : row));
}

export function removeRowEverywhere(roomId: string, id: string): void {
  changeRows(roomId, (row) => (isRow(row, id) ? undefined : row));
}
