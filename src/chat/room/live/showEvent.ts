import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { loadedEvents } from "../../../app/client/events/loadedEvents.ts";
import {
  findEditedRow,
  findRow,
  removeRowEverywhere,
  updateRowEverywhere,
} from "../../../model/messages/roomTimelines.ts";
import { threadKey, type TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { repliesAmong } from "../../../model/threads/repliesAmong.ts";
import { applyEditToThreadSummaries, handleThreadRootDeleted } from "../../../model/threads/threadFixUps.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { refreshReactions } from "../../reactions/collectReactions.ts";
import { dropReactions } from "../../reactions/foundReactions.ts";
import { hasRow } from "../jump/loadAround.ts";
import type { OpenChat } from "../openChat.ts";
import { fetchRowAgain } from "../rows/contextRows.ts";
import { editedContentOf, messageRow, roleOf, systemRow, withNewestEdit } from "../rows/eventRows.ts";
import { foldCalls } from "../rows/foldCallEvents.ts";
import { readablePreview, resolveThreadRoot, rootPreview, summarizeThread } from "../rows/threadSummaries.ts";

/** Brings one new event into the rows, without a rebuild. */
export function showEvent(chat: OpenChat, event: MatrixEvent): void {
  if (event.isRedacted()) return;
  const deletedId = redactionTargetId(event);
  const role = roleOf(event);
  if (deletedId) showDeletion(chat, deletedId);
  else if (role.kind === "message") showMessage(chat, messageRow(event, chat.roomId));
  else if (role.kind === "threadReply") showThreadReply(chat, role.target, messageRow(event, chat.roomId));
  else if (role.kind === "edit") applyEdit(chat, role.target, event);
  else if (role.kind === "reaction") refreshReactions(chat.room);
  else if (role.kind === "call") showCalls(chat);
  else if (role.kind === "system") useTimelineStore.getState().addEvent(chat.roomId, systemRow(event, chat.roomId));
}

function showMessage({ roomId }: OpenChat, row: TimelineEvent): void {
  useTimelineStore.getState().addEvent(roomId, row);
  showInSummaries(row);
}

/** A message that came late, or became readable, may be the root or the last reply of a thread. */
export function showInSummaries(row: TimelineEvent): void {
  const { getThreads, updateThread } = useThreadsStore.getState();
  for (const { rootEventId, lastReply } of getThreads(row.roomId)) {
    if (rootEventId === row.eventId) updateThread(row.roomId, rootEventId, { rootMessage: rootPreview(row) });
    else if (lastReply?.eventId === row.eventId) {
      updateThread(row.roomId, rootEventId, { lastReply: readablePreview(row) });
    }
  }
}

function showThreadReply(chat: OpenChat, rootId: string, row: TimelineEvent): void {
  const { roomId } = chat;
  const key = threadKey(roomId, rootId);
  const { getTimeline, addEvent } = useTimelineStore.getState();
  addEvent(key, row);

  const { getThread, addThread, updateThread, getFetchStatus } = useThreadsStore.getState();
  const known = getThread(roomId, rootId);
  if (!known) {
    addThread(roomId, summarizeThread(roomId, rootId, [row], findRow(roomId, rootId)));
    void resolveThreadRoot(chat, rootId);
    return;
  }
  const { replyCount, lastReply, participants } = known;
  const isLatest = row.timestamp >= (lastReply?.timestamp ?? 0);
  // What the server says of a thread can be ahead of the sync, and has counted the reply then.
  const isCounted = !isLatest || row.eventId === lastReply?.eventId;
  const rows = repliesAmong(getTimeline(key), rootId).length;
  const isWhole = chat.room.findEventById(rootId) !== undefined || getFetchStatus(roomId, rootId) === "loaded";
  updateThread(roomId, rootId, {
    replyCount: isWhole ? rows : Math.max(replyCount + (isCounted ? 0 : 1), rows),
    lastReply: isLatest ? readablePreview(row) : lastReply,
    participants: [...new Set([...participants, row.sender])],
  });
}

function applyEdit(chat: OpenChat, targetId: string, edit: MatrixEvent): void {
  const { roomId } = chat;
  const row = findRow(roomId, targetId);
  if (!row) {
    // The rebuild fetches it. An agent may go on editing for minutes what was fetched and has no place here.
    if (!chat.lookedUp.editTargets.has(targetId)) chat.rebuildSoon();
    const words = editedContentOf(edit)?.body;
    if (words !== undefined) applyEditToThreadSummaries(roomId, targetId, edit.getSender() ?? "", words);
    return;
  }
  const { content, editedContent } = withNewestEdit(row, [edit]);
  if (!editedContent || editedContent === row.editedContent) return;
  updateRowEverywhere(roomId, targetId, { content, editedContent });
  applyEditToThreadSummaries(roomId, targetId, row.sender, editedContent.body);
}

function showCalls({ room, roomId }: OpenChat): void {
  const steps = loadedEvents(room).filter((event) => !event.isRedacted() && roleOf(event).kind === "call");
  for (const call of foldCalls(steps, roomId)) {
    const shown = findRow(roomId, call.eventId);
    if (!shown) useTimelineStore.getState().addEvent(roomId, call);
    else if (shown.type !== call.type)
      updateRowEverywhere(roomId, call.eventId, { ...call, decryptionError: undefined, decryptionReason: undefined });
  }
}

/** Also for what the room doesn't hold, of which the client says nothing: messages jumped to, replies of a thread. */
function showDeletion(chat: OpenChat, eventId: string): void {
  const { room, roomId } = chat;
  const row = findRow(roomId, eventId);
  const held = room.findEventById(eventId);
  // Those of which only the newest replies are loaded, or none.
  const farThreads = useThreadsStore
    .getState()
    .getThreads(roomId)
    .filter(({ rootEventId }) => !room.findEventById(rootEventId));
  const isInFarThread = row
    ? farThreads.some(({ rootEventId }) => hasRow(threadKey(roomId, rootEventId), eventId))
    : !held && farThreads.length > 0;
  chat.contextRows.delete(eventId);
  handleThreadRootDeleted(roomId, eventId);
  removeRowEverywhere(roomId, eventId);
  if (dropReactions(room, new Set([eventId])) || held?.getType() === EventType.Reaction) return refreshReactions(room);
  const edited = findEditedRow(roomId, eventId);
  if (edited && !room.findEventById(edited.eventId)) void fetchRowAgain(chat, edited.eventId);
  // It may have been an edit or a step of a call, and no longer says of what.
  else if (!row) chat.rebuildSoon();
  // What the server has said of the thread may have left out the reply before.
  if (isInFarThread) chat.listThreadsSoon();
}
