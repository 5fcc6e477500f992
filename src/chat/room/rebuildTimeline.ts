/*
 * Turns the events of a room into the rows that the timeline store holds, one list for the chat
 * and one for each thread, and into the summaries of its threads. The order matters: deleted
 * messages leave the kept rows first, then loaded and kept rows are merged, then edits, reactions,
 * read marks, unsent messages and gaps are added, and the finished lists are stored together.
 * Summaries follow because they quote finished rows. What is missing is requested without waiting
 * for it.
 */
import type { MatrixEvent } from "matrix-js-sdk";
import { loadedEvents } from "../../app/client/events/loadedEvents.ts";
import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";
import { withUnsentRows } from "../../media/sending/withUnsentRows.ts";
import { orderTimelineEvents } from "../../model/messages/orderTimelineEvents.ts";
import { timelineKeysOf } from "../../model/messages/roomTimelines.ts";
import { threadKey, type TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../model/messages/timelineStore.ts";
import { repliesAmong } from "../../model/threads/repliesAmong.ts";
import { handleThreadRootDeleted } from "../../model/threads/threadFixUps.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { scheduleHistorySave } from "../history/saveHistory.ts";
import { indexReactions } from "../reactions/collectReactions.ts";
import { dropReactions } from "../reactions/foundReactions.ts";
import { indexReadMarks } from "../receipts/readMarks.ts";
import { keepIfSame } from "../timeline/sameRow.ts";
import { settleDeletions } from "../timeline/settleDeletions.ts";
import { rowsAboveGaps } from "./jump/stretches.ts";
import { builtRoomIds, type OpenChat } from "./openChat.ts";
import { fetchContextReactions, fetchEditTarget, fetchRowAgain } from "./rows/contextRows.ts";
import { withNewestEdit } from "./rows/eventRows.ts";
import { type SortedEvents, sortEvents } from "./rows/sortEvents.ts";
import { resolveThreadRoot, summarizeThread } from "./rows/threadSummaries.ts";

type Lists = Map<string, readonly TimelineEvent[]>;

const storedRows = (key: string) => useTimelineStore.getState().getTimeline(key);
const byEventId = (rows: Iterable<TimelineEvent>) => new Map([...rows].map((row) => [row.eventId, row]));

/** Writes the rows of a chat and its threads anew from everything that the client holds of the room, or from its end. */
export function rebuildTimeline(chat: OpenChat, onlyLatest?: readonly MatrixEvent[]): void {
  if (chat.closed.aborted) return;
  const { client, room, roomId } = chat;
  const events = onlyLatest ?? loadedEvents(room);
  settleDeletions(room, events);
  const sorted = sortEvents(events, roomId);
  // This has to precede the gathering of lists, which takes up the context rows and would show a
  // deleted one again.
  dropDeleted(chat, sorted.deleted);

  const lists = finishLists(chat, gatherLists(chat, sorted), sorted);
  useTimelineStore.getState().replaceTimelines(lists);
  const shown = byEventId([...lists.values()].flat());
  writeSummaries(chat, sorted, shown);
  // With the latest events alone, the target of an edit may simply stand further up in what is
  // loaded, so nothing is fetched until a full rebuild.
  for (const targetId of onlyLatest ? [] : sorted.edits.keys()) {
    if (!shown.has(targetId) && !sorted.deleted.has(targetId)) void fetchEditTarget(chat, targetId);
  }

  void fetchContextReactions(chat);

  // From here on, the next opening of this room in the same page starts without the loading state.
  builtRoomIds.add(roomId);
  chat.progress.setState({ loading: false });
  scheduleHistorySave(client, room);
}

/** What the room doesn't hold itself outlasts a rebuild, and may be older than a deletion. */
function dropDeleted(chat: OpenChat, deleted: ReadonlySet<string>): void {
  const { room, roomId, contextRows, lookedUp } = chat;
  const threadRows = timelineKeysOf(roomId).flatMap((key) => (key === roomId ? [] : storedRows(key)));
  const summaries = useThreadsStore.getState().getThreads(roomId);
  // A deleted root may be known from a stored thread row or from a summary alone, so both are
  // searched.
  for (const id of [...threadRows.map((row) => row.eventId), ...summaries.map((thread) => thread.rootEventId)]) {
    if (deleted.has(id)) handleThreadRootDeleted(roomId, id);
  }
  for (const id of deleted) contextRows.delete(id);
  dropReactions(room, deleted);
  for (const { eventId, editedContent } of [...threadRows, ...contextRows.values()]) {
    const editId = editedContent?.eventId ?? "";
    // The deleted event is here the edit, not the message. A row that the room holds is made anew
    // from its event, but a kept row has the edited text built in and must be fetched again.
    if (!deleted.has(editId) || room.findEventById(eventId) || lookedUp.editTargets.has(editId)) continue;
    // Noted before the request goes out, so a rebuild in the meantime doesn't send a second one.
    lookedUp.editTargets.add(editId);
    void fetchRowAgain(chat, eventId);
  }
}

function gatherLists({ roomId, contextRows }: OpenChat, { rows, replies }: SortedEvents): Lists {
  const loaded = byEventId(rows);
  // A context row gives way to the loaded row of the same message. The order doesn't matter yet,
  // as the lists are sorted when they are finished.
  const lists: Lists = new Map([
    [roomId, [...rows, ...[...contextRows.values()].filter((row) => !loaded.has(row.eventId))]],
  ]);
  const loadedReplies = new Map([...replies].map(([rootId, list]) => [threadKey(roomId, rootId), list]));
  // Both sources are needed: a stored thread may have no loaded replies, and a loaded reply may
  // belong to a thread that isn't stored yet.
  for (const key of new Set([...timelineKeysOf(roomId), ...loadedReplies.keys()])) {
    if (key === roomId) continue;
    // What the thread has loaded by itself stays. The queue puts its unsent rows back.
    const kept = storedRows(key).flatMap((row) => (row.sendStatus ? [] : (loaded.get(row.eventId) ?? row)));
    // For the same ID the later row wins: kept $2 and $3 with loaded $3 and $4 give $2, the loaded
    // $3, and $4.
    lists.set(key, [...byEventId([...kept, ...(loadedReplies.get(key) ?? [])]).values()]);
  }
  return lists;
}

/** Adds what other events say about each row, and the user's unsent messages. Rows that say nothing new stay the same objects. */
function finishLists({ room, roomId, stretches }: OpenChat, lists: Lists, { edits }: SortedEvents): Lists {
  const reactions = indexReactions(room);
  const readMarks = indexReadMarks(room);
  const finished: Lists = new Map();
  for (const [key, rows] of lists) {
    // These are the rows of the last build, which are still in the store. They supply the stable
    // IDs and the objects to keep.
    const stored = byEventId(storedRows(key));
    const complete = rows.map((row) =>
      withoutEmptyFields({
        ...withNewestEdit(row, edits.get(row.eventId) ?? []),
        stableId: stored.get(row.eventId)?.stableId ?? row.stableId,
        reactions: reactions.get(row.eventId),
        readBy: row.stateKey === undefined ? readMarks.get(row.eventId) : undefined,
        gapBelow: undefined,
      }),
    );
    const ordered = orderTimelineEvents(withUnsentRows(key, complete));
    // Stretches belong to the chat's own list, so threads are given none.
    const aboveGaps = rowsAboveGaps(room, key === roomId ? stretches : [], ordered);
    const marked = (row: TimelineEvent) => (aboveGaps.has(row.eventId) ? { ...row, gapBelow: true } : row);
    finished.set(
      key,
      ordered.map((row) => keepIfSame(stored.get(row.eventId), marked(row))),
    );
  }
  return finished;
}

function writeSummaries(chat: OpenChat, { replies }: SortedEvents, shown: ReadonlyMap<string, TimelineEvent>): void {
  const summaries = [...replies].map(([rootId, list]) => {
    // The finished rows carry the edits. A reply that has no such row is summed up as it was
    // sorted.
    const edited = repliesAmong(list, rootId).map((reply) => shown.get(reply.eventId) ?? reply);
    return summarizeThread(chat.roomId, rootId, edited, shown.get(rootId));
  });
  const { getThread, setThreads } = useThreadsStore.getState();
  // Nobody has counted what came while the chat was closed or a sync left it out, and the thread may go further back.
  const lacksReplies = summaries.some(({ rootEventId, lastReply }) => {
    // Compared before the new summaries are stored. If the known last reply is from 30 and the
    // loaded one from 40, while the room doesn't hold the root, the server is asked for the count.
    const known = getThread(chat.roomId, rootEventId);
    const isNews = known && (lastReply?.timestamp ?? 0) > (known.lastReply?.timestamp ?? 0);
    return isNews && !chat.room.findEventById(rootEventId);
  });
  if (lacksReplies) chat.listThreadsSoon();
  setThreads(chat.roomId, summaries);
  for (const rootId of replies.keys()) void resolveThreadRoot(chat, rootId);
}
