import { Direction, type MatrixClient, type Room } from "matrix-js-sdk";
import { openChatRoomIds } from "../../../model/rooms/openChatRoomIds.ts";
import { touchRoom } from "../../../model/rooms/touchedRooms.ts";
import { queueHistoryJob } from "./historyQueue.ts";
import { pickPreviewEvent, reachedRoomStart } from "./pickPreviewEvent.ts";

const MAX_PREVIEW_BACKFILL_PAGES = 9;
const MAX_SEARCH_PAGES = 3;
const FIRST_PAGE_EVENTS = 30;
const PAGE_EVENTS = 50;
const PREVIEW_BACKFILL_RETRY_MS = 30_000;

/** The newest event of each room when it was last queued: for the same one, paging again would find nothing more. */
const previewBackfillMarks = new Map<string, string>();

export const newestEventId = (room: Room): string => room.getLiveTimeline().getEvents().at(-1)?.getId() ?? "";

/** Pages a room back until there is a message to show. `confirming`: the kept list says that there is none. */
export function queuePreviewBackfill(client: MatrixClient, room: Room, confirming: boolean): void {
  const { roomId } = room;
  if (previewBackfillMarks.get(roomId) === newestEventId(room)) return;
  previewBackfillMarks.set(roomId, newestEventId(room));
  const tryAgain = () => {
    previewBackfillMarks.delete(roomId);
    touchRoom(roomId);
  };
  queueHistoryJob(`preview ${roomId}`, {
    urgent: !confirming,
    activeAt: room.getLastActiveTimestamp(),
    run: () =>
      backfillRoomPreview(client, room).then(
        () => touchRoom(roomId),
        () => void setTimeout(tryAgain, PREVIEW_BACKFILL_RETRY_MS),
      ),
  });
}

/** One page further into the past, decrypted. */
async function pageBack(client: MatrixClient, room: Room, limit = PAGE_EVENTS): Promise<boolean> {
  const timeline = room.getLiveTimeline();
  const hasMore = await client.paginateEventTimeline(timeline, { backwards: true, limit });
  await Promise.all(timeline.getEvents().map((event) => client.decryptEventIfNeeded(event)));
  return hasMore;
}

/** At most a few pages. It stops at a gap, and when the chat is opened, which loads more by itself. */
export async function pageBackUntil(client: MatrixClient, room: Room, isFound: () => boolean): Promise<void> {
  for (let page = 0; page < MAX_SEARCH_PAGES; page += 1) {
    if (!client.clientRunning || openChatRoomIds.has(room.roomId)) return;
    if (isFound() || reachedRoomStart(room)) return;
    if (room.getLiveTimeline().getNeighbouringTimeline(Direction.Backward)) return;
    if (!(await pageBack(client, room))) return;
  }
}

async function backfillRoomPreview(client: MatrixClient, room: Room): Promise<void> {
  for (let page = 0; page < MAX_PREVIEW_BACKFILL_PAGES; page += 1) {
    if (!client.clientRunning || openChatRoomIds.has(room.roomId)) return;
    if (pickPreviewEvent(room.getLiveTimeline().getEvents(), client) || reachedRoomStart(room)) return;
    await pageBack(client, room, page === 0 ? FIRST_PAGE_EVENTS : PAGE_EVENTS);
  }
}
