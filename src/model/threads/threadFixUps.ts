import { translate } from "../../text/translate.ts";
import { getMessagePreviewText, plainPreview } from "../messages/content/getMessagePreviewText.ts";
import { threadKey, type TimelineEvent } from "../messages/timelineEvent.ts";
import { useTimelineStore } from "../messages/timelineStore.ts";
import { repliesAmong } from "./repliesAmong.ts";
import { useThreadsStore } from "./threadsStore.ts";
import type { ThreadMessagePreview } from "./threadSummary.ts";

/** A row as its thread's summary shows it. */
export function previewOfRow(row: TimelineEvent, fallback?: string): ThreadMessagePreview {
  const body = row.editedContent ? plainPreview(row.editedContent.body) : getMessagePreviewText(row.content, fallback);
  return { eventId: row.eventId, sender: row.sender, body, timestamp: row.timestamp };
}

/** After any message was deleted: a thread outlives its root, and no summary goes on showing the text. */
export function handleThreadRootDeleted(roomId: string, eventId: string): void {
  const { getThread, getThreads, updateThread } = useThreadsStore.getState();
  const rootMessage = getThread(roomId, eventId)?.rootMessage;
  const body = translate("shared.previews.thread");
  if (rootMessage && rootMessage.body !== body)
    updateThread(roomId, eventId, { rootMessage: { ...rootMessage, body } });

  const { timelines, setTimeline } = useTimelineStore.getState();
  const prefix = threadKey(roomId, "");
  for (const [key, rows] of Object.entries(timelines)) {
    if (!key.startsWith(prefix) || !rows.some((row) => row.eventId === eventId)) continue;
    const left = rows.filter((row) => row.eventId !== eventId);
    setTimeline(key, left);
    recountAfterRemoval(roomId, key.slice(prefix.length), eventId, rows, left);
  }
  for (const { rootEventId, lastReply, replyCount } of getThreads(roomId)) {
    // A thread that isn't loaded has no row to miss.
    if (lastReply?.eventId === eventId) {
      updateThread(roomId, rootEventId, { replyCount: Math.max(0, replyCount - 1), lastReply: undefined });
    }
  }
}

function recountAfterRemoval(
  roomId: string,
  rootId: string,
  eventId: string,
  before: readonly TimelineEvent[],
  left: readonly TimelineEvent[],
): void {
  const { getThread, updateThread, getFetchStatus } = useThreadsStore.getState();
  const summary = getThread(roomId, rootId);
  if (!summary) return;
  const { replyCount, lastReply } = summary;
  const replies = repliesAmong(left, rootId);
  // What the server has said of the thread can be ahead of the sync, and lack the reply already.
  const counted = repliesAmong(before, rootId).filter((row) => row.timestamp <= (lastReply?.timestamp ?? Infinity));
  // Of a thread that was never opened, the rows are only the newest of the replies that the server has counted.
  const unseen = getFetchStatus(roomId, rootId) === "loaded" ? 0 : replyCount - counted.length;
  const last = replies.at(-1);
  updateThread(roomId, rootId, {
    replyCount: replies.length + Math.max(0, unseen),
    lastReply: lastReply && lastReply.eventId !== eventId ? lastReply : last && previewOfRow(last),
  });
}

/** Also for a message that has no row. Only its own sender can edit it. */
export function applyEditToThreadSummaries(roomId: string, eventId: string, sender: string, newBody: string): void {
  const { getThreads, updateThread } = useThreadsStore.getState();
  const body = plainPreview(newBody);
  for (const { rootEventId, rootMessage, lastReply } of getThreads(roomId)) {
    if (rootEventId === eventId && rootMessage.sender === sender) {
      updateThread(roomId, rootEventId, { rootMessage: { ...rootMessage, body } });
    } else if (lastReply?.eventId === eventId && lastReply.sender === sender) {
      updateThread(roomId, rootEventId, { lastReply: { ...lastReply, body } });
    }
  }
}
