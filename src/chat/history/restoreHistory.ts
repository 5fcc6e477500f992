import { Direction, type MatrixClient, type Room } from "matrix-js-sdk";
import { requestResult } from "../../app/storage/openDatabase.ts";
import {
  hasHistoryDatabases,
  hasKeptEvent,
  HISTORY_EVENTS_STORE,
  HISTORY_ROOM_TS_INDEX,
  openHistoryDb,
  roomRange,
} from "./historyDatabase.ts";
import { isKeptHistoryEvent, type KeptHistoryEvent, keptFingerprint } from "./keptHistoryEvent.ts";
import { historyStateKey, keptFingerprints, restoredOldestTs } from "./keptHistoryState.ts";

/** Messages put back when a chat opens. */
const HISTORY_RESTORE_COUNT = 60;
/** Messages put back with each further step. */
const HISTORY_OLDER_PAGE = 50;

/**
 * Puts kept events in front of a chat that opens, when they join its live timeline without a gap. Answers how many.
 * The timeline then has no token for older messages: whoever pages on through the server needs a new one.
 */
export async function restoreHistoryOnOpen(client: MatrixClient, room: Room): Promise<number> {
  const userId = client.getUserId();
  if (!userId || !hasHistoryDatabases()) return 0;
  restoredOldestTs.delete(historyStateKey(userId, room.roomId));
  try {
    const events = room.getLiveTimeline().getEvents();
    const first = events.find((event) => event.getId()?.startsWith("$"));
    const firstId = first?.getId();
    if (!first || !firstId || !(await hasKeptEvent(userId, room.roomId, firstId))) return 0;
    return await putBack(client, userId, room, first.getTs(), HISTORY_RESTORE_COUNT);
  } catch {
    return 0;
  }
}

/** The next step back. With the answer 0, older messages are the server's to give. */
export async function restoreOlderHistory(client: MatrixClient, room: Room): Promise<number> {
  const userId = client.getUserId();
  if (!userId || !hasHistoryDatabases()) return 0;
  const oldestTs = restoredOldestTs.get(historyStateKey(userId, room.roomId));
  if (oldestTs === undefined) return 0;
  try {
    return await putBack(client, userId, room, oldestTs, HISTORY_OLDER_PAGE);
  } catch {
    return 0;
  }
}

async function putBack(
  client: MatrixClient,
  userId: string,
  room: Room,
  untilTs: number,
  count: number,
): Promise<number> {
  const kept = await readKeptEvents(userId, room, untilTs, count);
  const [oldest] = kept;
  const stateKey = historyStateKey(userId, room.roomId);
  if (!oldest) {
    restoredOldestTs.delete(stateKey);
    return 0;
  }
  restoredOldestTs.set(stateKey, oldest.ts);
  return addKeptEventsToTimeline(client, userId, room, kept);
}

/** The newest kept events up to a time that the room doesn't hold, oldest first: as many as make the given count of messages. */
async function readKeptEvents(userId: string, room: Room, untilTs: number, count: number): Promise<KeptHistoryEvent[]> {
  const database = await openHistoryDb(userId);
  const events = database.transaction(HISTORY_EVENTS_STORE, "readonly").objectStore(HISTORY_EVENTS_STORE);
  const walk = events.index(HISTORY_ROOM_TS_INDEX).openCursor(roomRange(room.roomId, untilTs), "prev");
  const taken: KeptHistoryEvent[] = [];
  let counted = 0;
  for (let cursor = await requestResult(walk); cursor && counted < count; cursor = await requestResult(walk)) {
    const record: unknown = cursor.value;
    if (isKeptHistoryEvent(record) && record.raw.event_id && !room.findEventById(record.raw.event_id)) {
      taken.push(record);
      if (record.counts) counted += 1;
    }
    cursor.continue();
  }
  return taken.toReversed();
}

async function addKeptEventsToTimeline(
  client: MatrixClient,
  userId: string,
  room: Room,
  kept: readonly KeptHistoryEvent[],
): Promise<number> {
  for (const { key, raw, counts } of kept) {
    keptFingerprints.set(historyStateKey(userId, key), keptFingerprint(raw, counts));
  }
  const toEvent = client.getEventMapper({ decrypt: false });
  const events = kept.map(({ raw }) => toEvent({ ...raw, room_id: room.roomId }));
  // What can't be decrypted shows as such.
  await Promise.allSettled(events.map((event) => client.decryptEventIfNeeded(event)));
  const timeline = room.getLiveTimeline();
  room.getUnfilteredTimelineSet().addEventsToTimeline(events.toReversed(), true, false, timeline, null);
  timeline.setPaginationToken(null, Direction.Backward);
  return events.length;
}
