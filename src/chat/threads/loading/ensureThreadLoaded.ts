/*
 * Loads a thread's replies page by page into the timeline store and keeps its fetch status in the
 * threads store. A call first checks whether the stored rows suffice, then joins a running load or
 * starts one. Each page is written as soon as it is there, so a view can show replies long before
 * the end. The summary is rewritten and the status becomes "loaded" only after the last page; a
 * load that stops early ends as "idle", and a failed one as "error".
 */
import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { fetchEventPage, placeAfter } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { openChatRoomIds } from "../../../model/rooms/openChatRoomIds.ts";
import { repliesAmong } from "../../../model/threads/repliesAmong.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { refreshReactions } from "../../reactions/collectReactions.ts";
import { fetchReactions } from "../../reactions/foundReactions.ts";
import { writeThreadRows, writeThreadSummary } from "./writeThread.ts";

/** A small first page shows the newest replies soon. What is older than all these is read only while the chat is open. */
const PAGE_SIZES = [20, 100, 100, 100, 100, 100];
const OLDER_PAGE_SIZE = 100;

/**
 * Running loads by thread key. Callers that come meanwhile share one promise and so its failure
 * too; the entry goes when the load settles, which lets the next call try again.
 */
const inflightFetches = new Map<string, Promise<void>>();

/** Makes a thread's rows and its summary current. When it fails, the rows that were there stay. */
export async function ensureThreadLoaded(roomId: string, rootId: string): Promise<void> {
  const key = threadKey(roomId, rootId);
  if (isComplete(roomId, rootId)) return;
  const load = inflightFetches.get(key) ?? loadThread(roomId, rootId).finally(() => inflightFetches.delete(key));
  inflightFetches.set(key, load);
  await load;
}

/**
 * The status alone isn't enough: if the summary counts 5 replies and only 4 rows are there, a
 * "loaded" thread is read again. A thread without a summary counts as 0.
 */
function isComplete(roomId: string, rootId: string): boolean {
  const { getFetchStatus, getThread } = useThreadsStore.getState();
  const rows = useTimelineStore.getState().getTimeline(threadKey(roomId, rootId));
  const replies = repliesAmong(rows, rootId);
  return getFetchStatus(roomId, rootId) === "loaded" && replies.length >= (getThread(roomId, rootId)?.replyCount ?? 0);
}

async function loadThread(roomId: string, rootId: string): Promise<void> {
  const { getFetchStatus, setFetchStatus } = useThreadsStore.getState();
  // A failure stays in sight while it is tried again.
  if (getFetchStatus(roomId, rootId) !== "error") setFetchStatus(roomId, rootId, "loading");
  try {
    const client = getClient();
    if (!client) throw new Error("Matrix client not available");
    const room = client.getRoom(roomId);
    if (!room) throw new Error("Room not found");

    // When the room doesn't hold the first message, neither it nor its reactions can be taken from
    // there, so both are fetched.
    const isOlderThanHistory = !room.findEventById(rootId);
    const [isWhole] = await Promise.all([
      loadReplies(client, room, rootId, isOlderThanHistory),
      isOlderThanHistory && fetchReactions(room, rootId).then(() => refreshReactions(room)),
    ]);
    // A summary made from part of the rows would count too few replies, such as 520 of 700.
    if (isWhole) writeThreadSummary(roomId, rootId);
    setFetchStatus(roomId, rootId, isWhole ? "loaded" : "idle");
  } catch (error) {
    console.warn(`[threads] Failed to load thread ${rootId}:`, error);
    setFetchStatus(roomId, rootId, "error");
    // The status tells the views, the rejection tells the caller, who has to handle it.
    throw error;
  }
}

/** Page by page, newest replies first; the root comes with the first page. False when the chat was left before the last one. */
async function loadReplies(client: MatrixClient, room: Room, rootId: string, withRoot: boolean): Promise<boolean> {
  const { roomId } = room;
  const fetched: MatrixEvent[] = [];
  const been = new Set<string>();
  let from: string | undefined;
  let pages = 0;
  // Shows what the room already holds before the first request is answered.
  writeThreadRows(room, rootId, fetched, { complete: false });
  do {
    // Checked before each page from the seventh on, so leaving the chat stops the load at the next
    // page, and the rows written so far stay.
    if (pages >= PAGE_SIZES.length) {
      if (!openChatRoomIds.has(roomId)) return false;
      useThreadsStore.getState().setFetchStatus(roomId, rootId, "latest");
    }
    const limit = PAGE_SIZES[pages] ?? OLDER_PAGE_SIZE;
    // `from` is unset only for the first page, so the root is asked for once.
    const [root, page] = await Promise.all([
      withRoot && !from ? client.fetchRoomEvent(roomId, rootId) : null,
      fetchEventPage(client, { roomId, rootId }, { limit, from }),
    ]);
    // `toReversed` copies, so `page` stays as it came for `placeAfter`. The filter takes out the
    // missing root.
    const events = [root, ...(page.chunk ?? []).toReversed()].filter((event) => event !== null);
    fetched.push(...(await Promise.all(events.map((raw) => toClearEvent(client, roomId, raw)))));
    writeThreadRows(room, rootId, fetched, { complete: false });
    from = placeAfter(page, been);
    pages += 1;
  } while (from);
  // Only now does `fetched` hold every page. Written as complete any earlier, it would remove rows
  // that are still to be read.
  writeThreadRows(room, rootId, fetched, { complete: true });
  return true;
}
