import { withoutEmptyFields } from "../../../app/values/withoutEmptyFields.ts";
import { orderTimelineEvents } from "../../../model/messages/orderTimelineEvents.ts";
import { findRow, removeRowEverywhere, updateRowEverywhere } from "../../../model/messages/roomTimelines.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { applyEditToThreadSummaries, handleThreadRootDeleted } from "../../../model/threads/threadFixUps.ts";
import { editedContentOf, editTargetOf, listKeyOf, type OwnMessage, ownMessagesOf } from "./ownMessages.ts";

export function showOwnMessage(message: OwnMessage): void {
  const targetId = editTargetOf(message);
  if (targetId) showLatestEdit(message.row.roomId, targetId);
  else useTimelineStore.getState().addEvent(listKeyOf(message), message.row);
}

export function updateOwnMessage(message: OwnMessage, updates: Partial<TimelineEvent>): void {
  message.row = withoutEmptyFields({ ...message.row, ...updates });
  const { roomId } = message.row;
  const targetId = editTargetOf(message);
  if (targetId) showLatestEdit(roomId, targetId);
  // A row without a status is the server's copy already.
  else if (findRow(roomId, message.txnId)?.sendStatus) updateRowEverywhere(roomId, message.txnId, updates);
}

/** Of several edits on their way, the message shows the one written last. */
export function showLatestEdit(roomId: string, targetId: string): void {
  const edit = ownMessagesOf(roomId).findLast((message) => editTargetOf(message) === targetId);
  const editedContent = edit && editedContentOf(edit);
  const target = findRow(roomId, targetId);
  if (!editedContent || !target) return;
  updateRowEverywhere(roomId, targetId, { editedContent });
  applyEditToThreadSummaries(roomId, targetId, target.sender, editedContent.body);
}

/** Sent and failed rows are sorted by time, and what was written before them may have reached the server since. */
export function timeThatKeepsPlace(message: OwnMessage): number {
  const rows = useTimelineStore.getState().getTimeline(listKeyOf(message));
  const above = rows[rows.findIndex(({ stableId }) => stableId === message.txnId) - 1];
  return Math.max(message.row.timestamp, above?.timestamp ?? 0);
}

export function putInOrder(key: string): void {
  const { getTimeline, replaceTimelines } = useTimelineStore.getState();
  replaceTimelines(new Map([[key, orderTimelineEvents(getTimeline(key))]]));
}

export function removeRow(roomId: string, eventId: string): void {
  // First, while the thread still holds the row: its replies are counted anew only then.
  handleThreadRootDeleted(roomId, eventId);
  removeRowEverywhere(roomId, eventId);
}
