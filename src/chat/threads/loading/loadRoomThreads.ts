import type { IEvent, MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { fetchEventPage } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { isRefusal } from "../../../app/client/sending/isRefusal.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { getMessagePreviewText } from "../../../model/messages/content/getMessagePreviewText.ts";
import { keptThreadsByRoom, readKeptThreads, writeKeptThreads } from "../../../model/threads/keptThreadLists.ts";
import { keptThreadsGeneration } from "../../../model/threads/keptThreads.ts";
import { mergeThreadLists, takeServerThreads } from "../../../model/threads/mergeThreads.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import type { ThreadMessagePreview, ThreadSummary } from "../../../model/threads/threadSummary.ts";
import { translate } from "../../../text/translate.ts";

const MAX_PAGES = 40;
const PAGE_SIZE = 50;
const RETRY_DELAY_MS = 5000;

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

  let askedAt = Date.now();
  let listed: ThreadSummary[] | undefined;
  while (!listed) {
    try {
      listed = await listThreads(client, roomId);
    } catch (error) {
      // The list shows what it has meanwhile.
      console.warn("[threads] Couldn't list the room's threads", error);
      if (isRefusal(error)) return;
      await pause(RETRY_DELAY_MS);
      if (closed.aborted) return;
      askedAt = Date.now();
    }
  }
  if (generation !== keptThreadsGeneration()) return;

  const dropped = new Set(keptThreadsByRoom.get(roomId)?.map((thread) => thread.rootEventId));
  for (const thread of listed) dropped.delete(thread.rootEventId);
  keptThreadsByRoom.set(roomId, listed);
  writeKeptThreads(userId, roomId, listed);
  replaceThreads(roomId, takeServerThreads(getThreads(roomId), listed, dropped, askedAt));
}

async function listThreads(client: MatrixClient, roomId: string): Promise<ThreadSummary[]> {
  const threads: ThreadSummary[] = [];
  let from: string | undefined;
  for (let pages = 0; pages === 0 || (from && pages < MAX_PAGES); pages += 1) {
    const page = await fetchEventPage(client, { roomId }, { limit: PAGE_SIZE, from });
    for (const root of page.chunk ?? []) {
      if (root?.event_id && !root.unsigned?.redacted_because) threads.push(await summarize(client, roomId, root));
    }
    from = page.next_batch;
  }
  return threads;
}

async function summarize(client: MatrixClient, roomId: string, entry: Partial<IEvent>): Promise<ThreadSummary> {
  const counted: unknown = entry.unsigned?.["m.relations"]?.["m.thread"];
  const { count, latest_event: latest } = isRecord(counted) ? counted : {};
  const root = await toClearEvent(client, roomId, entry);
  const rootMessage = previewOfEvent(root, translate("shared.previews.thread"));
  const lastReply = isRecord(latest) ? previewOfEvent(await toClearEvent(client, roomId, latest)) : undefined;
  return {
    rootEventId: root.getId() ?? "",
    roomId,
    rootMessage,
    replyCount: Number(count) || 0,
    lastReply,
    participants: [...new Set([rootMessage.sender, lastReply?.sender ?? ""].filter(Boolean))],
  };
}

function previewOfEvent(event: MatrixEvent, fallback?: string): ThreadMessagePreview {
  const body = getMessagePreviewText(event.getContent(), fallback);
  return { sender: event.getSender() ?? "", body, timestamp: event.getTs() };
}
