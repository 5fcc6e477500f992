import type { MatrixClient } from "matrix-js-sdk";
import { countDeletions, wasDeleted } from "../../../agents/threads/deletedEvents.ts";
import { untilAnswered } from "../../../app/client/answers.ts";
import { getClient } from "../../../app/client/clientState.ts";
import { fetchEventPage } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { findNewestRow } from "../../../model/messages/roomTimelines.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { keptThreadsByRoom, readKeptThreads, writeKeptThreads } from "../../../model/threads/keptThreadLists.ts";
import { keptThreadsGeneration } from "../../../model/threads/keptThreads.ts";
import { mergeThreadLists, takeServerThreads } from "../../../model/threads/mergeThreads.ts";
import { repliesAmong } from "../../../model/threads/repliesAmong.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { ThreadSummary } from "../../../model/threads/threadSummary.ts";
import { ensureThreadLoaded } from "./ensureThreadLoaded.ts";
import { threadFromRoot } from "./threadFromRoot.ts";

const MAX_PAGES = 40;
const PAGE_SIZE = 50;

/** Fills a room's list of threads: from the device at once, then from the server, which is asked again until the list closes. */
export async function loadRoomThreads(roomId: string, closed: AbortSignal): Promise<void> {
  const client = getClient();
  const userId = client?.getUserId();
  if (!client || !userId) return;
  const generation = keptThreadsGeneration();
  const { getThreads, replaceThreads } = useThreadsStore.getState();

  const kept = keptThreadsByRoom.has(roomId) ? undefined : readKeptThreads(userId)[roomId];
  if (kept?.length) {
    keptThreadsByRoom.set(roomId, kept);
    replaceThreads(roomId, mergeThreadLists(getThreads(roomId), kept));
  }

  let knownUpTo = 0;
  // The list shows what it has meanwhile.
  const listed = await untilAnswered(async () => {
    for (;;) {
      knownUpTo = findNewestRow(roomId)?.timestamp ?? 0;
      const deletions = countDeletions(client);
      const threads = await listThreads(client, roomId);
      // An answer that left before a reply was deleted still counts it, and nothing else would put that right.
      if (closed.aborted || countDeletions(client) === deletions) return threads;
    }
  }, closed);
  if (!listed || generation !== keptThreadsGeneration()) return;

  const listedRoots = new Set(listed.map((thread) => thread.rootEventId));
  const isGone = (rootId: string) => !listedRoots.has(rootId) && countReplyRows(roomId, rootId) === 0;
  const before = keptThreadsByRoom.get(roomId) ?? [];
  const dropped = new Set(before.map((thread) => thread.rootEventId).filter(isGone));
  keptThreadsByRoom.set(roomId, listed);
  writeKeptThreads(userId, roomId, listed);
  const countNews = ({ rootEventId, lastReply }: ThreadSummary) =>
    countReplyRows(roomId, rootEventId, Math.max(knownUpTo, lastReply?.timestamp ?? 0));
  replaceThreads(roomId, takeServerThreads(getThreads(roomId), listed, dropped, countNews));
  // Where blocked people wrote most, or a reply is just gone, the server lists a thread without saying more that holds.
  const untold = new Set(listed.flatMap((thread) => (thread.replyCount > 0 ? [] : thread.rootEventId)));
  for (const { rootEventId, replyCount } of getThreads(roomId)) {
    const isSettled = listedRoots.has(rootEventId) || replyCount <= countReplyRows(roomId, rootEventId);
    if (isSettled && !untold.has(rootEventId)) continue;
    // Nobody else tells when one of its replies is gone. A failure has been logged, and the next list asks again.
    ensureThreadLoaded(roomId, rootEventId).catch(() => undefined);
  }
}

/** The server's list leaves out a thread whose first message was deleted, but the replies still stand. */
function countReplyRows(roomId: string, rootId: string, after = 0): number {
  const rows = useTimelineStore.getState().getTimeline(threadKey(roomId, rootId));
  return repliesAmong(rows, rootId).filter((row) => row.timestamp > after).length;
}

async function listThreads(client: MatrixClient, roomId: string): Promise<ThreadSummary[]> {
  const threads: ThreadSummary[] = [];
  let from: string | undefined;
  for (let pages = 0; pages === 0 || (from && pages < MAX_PAGES); pages += 1) {
    const page = await fetchEventPage(client, { roomId }, { limit: PAGE_SIZE, from });
    for (const root of page.chunk ?? []) {
      if (!root?.event_id || root.unsigned?.redacted_because) continue;
      // Where the room holds the message, the client would add what it was told of the thread before.
      const counted = root.unsigned?.["m.relations"]?.["m.thread"] ?? null;
      const thread = await threadFromRoot(client, roomId, await toClearEvent(client, roomId, root), counted);
      // For a moment after its deletion, the server still counts a reply.
      const isOutdated = wasDeleted(client, thread.lastReply?.eventId ?? "");
      threads.push(isOutdated ? { ...thread, replyCount: 0, lastReply: undefined } : thread);
    }
    from = page.next_batch;
  }
  return threads;
}
