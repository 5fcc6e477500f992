import { EventType, type MatrixEvent, type Room } from "matrix-js-sdk";
import { deletedIds, loadedEvents } from "../../../app/client/events/loadedEvents.ts";
import { withUnsentRows } from "../../../media/sending/withUnsentRows.ts";
import { threadKey, type TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { repliesAmong } from "../../../model/threads/repliesAmong.ts";
import { previewOfRow } from "../../../model/threads/threadFixUps.ts";
import { threadReplies } from "../../../model/threads/threadReplies.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { translate } from "../../../text/translate.ts";
import { indexReactions } from "../../reactions/collectReactions.ts";
import { messageRow } from "../../room/rows/eventRows.ts";
import { keepIfSame } from "../../timeline/sameRow.ts";

const ROW_TYPES: readonly string[] = [EventType.RoomMessage, EventType.RoomMessageEncrypted];

/**
 * Writes a thread's rows from what the server sent and what the room holds. The room is read anew each time: replies and
 * deletions arrive during a load too. Only a complete list removes rows that it lacks.
 */
export function writeThreadRows(
  room: Room,
  rootId: string,
  fetched: readonly MatrixEvent[],
  { complete }: { complete: boolean },
): void {
  const key = threadKey(room.roomId, rootId);
  const { getTimeline, setTimeline } = useTimelineStore.getState();
  const shown = new Map(getTimeline(key).map((row) => [row.eventId, row]));
  const deleted = deletedIds(loadedEvents(room));
  const reactions = indexReactions(room);

  const rows = new Map(complete ? [] : [...shown].filter(([eventId]) => eventId.startsWith("$")));
  // Of two copies the later one counts. A sync keeps what it brought current, but not what was sent for before.
  const isInSync = (reply: MatrixEvent) => room.findEventById(reply.getId() ?? "") === reply;
  const held = threadReplies(room, rootId);
  const [synced, sentFor] = [held.filter(isInSync), held.filter((reply) => !isInSync(reply))];
  for (const event of [...sentFor, ...fetched, room.findEventById(rootId), ...synced]) {
    const eventId = event?.getId();
    // What has a status is still being sent, and has its row from there.
    if (!event || !eventId || event.status || event.isRedacted() || deleted.has(eventId)) continue;
    if (!ROW_TYPES.includes(event.getType())) continue;
    const old = shown.get(eventId);
    const row = rowOf(event, room.roomId, old);
    const stableId = old?.stableId ?? row.stableId;
    rows.set(eventId, keepIfSame(old, { ...row, stableId, reactions: reactions.get(eventId), readBy: old?.readBy }));
  }
  setTimeline(key, withUnsentRows(key, [...rows.values()]));
}

function rowOf(event: MatrixEvent, roomId: string, shown: TimelineEvent | undefined): TimelineEvent {
  const row = messageRow(event, roomId);
  if (row.decryptionError) {
    return {
      ...row,
      content: { ...row.content, msgtype: "m.notice", body: translate("shared.previews.messageNotLoaded") },
    };
  }
  // An edit that arrived while the thread was open may be newer than the one that came with the event.
  const edit = shown?.editedContent;
  return edit && !edit.unsent && edit.editedAt > (row.editedContent?.editedAt ?? 0)
    ? { ...row, editedContent: edit }
    : row;
}

/** Makes the summary say what the thread's rows do. */
export function writeThreadSummary(roomId: string, rootId: string): void {
  const { getThread, addThread, updateThread } = useThreadsStore.getState();
  const rows = useTimelineStore.getState().getTimeline(threadKey(roomId, rootId));
  const root = rows.find((row) => row.eventId === rootId);
  const replies = repliesAmong(rows, rootId);
  const [first, last] = [replies[0], replies.at(-1)];
  const body = translate("shared.previews.thread");
  const found = {
    ...(root && { rootMessage: previewOfRow(root, body) }),
    replyCount: replies.length,
    participants: [...new Set(replies.map((row) => row.sender))],
    lastReply: last && previewOfRow(last, translate("shared.previews.message")),
  };
  if (getThread(roomId, rootId)) {
    updateThread(roomId, rootId, found);
  } else if (first) {
    const rootMessage = { sender: first.sender, body, timestamp: first.timestamp - 1 };
    addThread(roomId, { rootEventId: rootId, roomId, rootMessage, ...found });
  }
}
