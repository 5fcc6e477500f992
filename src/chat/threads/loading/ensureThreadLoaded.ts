import type { IEvent, MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { getClient } from "../../../app/client/clientState.ts";
import { fetchEventPage } from "../../../app/client/events/eventPages.ts";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { threadKey } from "../../../model/messages/timelineEvent.ts";
import { useTimelineStore } from "../../../model/messages/timelineStore.ts";
import { repliesAmong } from "../../../model/threads/repliesAmong.ts";
import { useThreadsStore } from "../../../model/threads/threadsStore.ts";
import { refreshReactions } from "../../reactions/collectReactions.ts";
import { fetchReactions } from "../../reactions/foundReactions.ts";
import { writeThreadRows, writeThreadSummary } from "./writeThread.ts";

/** A small first page shows the newest replies soon. */
const PAGE_SIZES = [20, 100, 100, 100, 100, 100];

const inflightFetches = new Map<string, Promise<void>>();

/** Makes a thread's rows and its summary current. When it fails, the rows that were there stay. */
export async function ensureThreadLoaded(roomId: string, rootId: string): Promise<void> {
  const key = threadKey(roomId, rootId);
  if (isComplete(roomId, rootId)) return;
  const load = inflightFetches.get(key) ?? loadThread(roomId, rootId).finally(() => inflightFetches.delete(key));
  inflightFetches.set(key, load);
  await load;
}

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

    const isOlderThanHistory = !room.findEventById(rootId);
    await Promise.all([
      loadReplies(client, room, rootId, isOlderThanHistory),
      isOlderThanHistory && fetchReactions(room, rootId).then(() => refreshReactions(room)),
    ]);
    writeThreadSummary(roomId, rootId);
    setFetchStatus(roomId, rootId, "loaded");
  } catch (error) {
    console.warn(`[threads] Failed to load thread ${rootId}:`, error);
    setFetchStatus(roomId, rootId, "error");
    throw error;
  }
}

async function loadReplies(client: MatrixClient, room: Room, rootId: string, withRoot: boolean): Promise<void> {
  const fetched: MatrixEvent[] = [];
  writeThreadRows(room, rootId, fetched, { complete: false });
  for await (const page of fetchThread(client, room.roomId, rootId, withRoot)) {
    fetched.push(...(await Promise.all(page.map((raw) => toClearEvent(client, room.roomId, raw)))));
    writeThreadRows(room, rootId, fetched, { complete: false });
  }
  writeThreadRows(room, rootId, fetched, { complete: true });
}

/** Page by page, newest replies first. The root comes with the first page. */
async function* fetchThread(
  client: MatrixClient,
  roomId: string,
  rootId: string,
  withRoot: boolean,
): AsyncGenerator<Partial<IEvent>[]> {
  let from: string | undefined;
  for (const limit of PAGE_SIZES) {
    const [root, page] = await Promise.all([
      withRoot && !from ? client.fetchRoomEvent(roomId, rootId) : null,
      fetchEventPage(client, { roomId, rootId }, { limit, from }),
    ]);
    yield [root, ...(page.chunk ?? []).toReversed()].filter((event) => event !== null);
    from = page.next_batch;
    if (!from) return;
  }
}
