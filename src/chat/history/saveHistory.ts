/*
 * Copies a room's live timeline into the user's history database, so that a later start can show
 * it before the server answers. A request to save sets a timer per user and room, and the save
 * then compares each event's fingerprint with the one noted at the last write, to write only the
 * difference. Deleting, writing and trimming share one transaction, and the maps in
 * keptHistoryState change only after it has committed. A save that fails is thus made up for by
 * the next one.
 */
import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../app/client/events/fetchedEvents.ts";
import { requestResult, transactionDone } from "../../app/storage/openDatabase.ts";
import {
  hasHistoryDatabases,
  HISTORY_EVENTS_STORE,
  HISTORY_ROOM_TS_INDEX,
  openHistoryDb,
  roomRange,
  signedOutHistoryUsers,
} from "../../model/messages/history/historyDatabase.ts";
import {
  countsTowardHistory,
  historyEventKey,
  isKeptHistoryEvent,
  type KeptHistoryEvent,
  keptFingerprint,
} from "../../model/messages/history/keptHistoryEvent.ts";
import { historySaveTimers, historyStateKey, keptFingerprints, restoredOldestTs } from "./keptHistoryState.ts";

export const HISTORY_MAX_COUNTED_EVENTS = 1000;
const HISTORY_SAVE_DELAY_MS = 2000;
const WRITTEN_AT_ONCE = 50;

/** Keeps a room's live timeline, two seconds after the last change that asked for it. */
export function scheduleHistorySave(client: MatrixClient, room: Room): void {
  const userId = client.getUserId();
  if (!userId || signedOutHistoryUsers.has(userId) || !hasHistoryDatabases()) return;
  const key = historyStateKey(userId, room.roomId);
  // Each request starts the delay anew, so a busy room is saved once it pauses. Clearing an
  // undefined timer does nothing.
  clearTimeout(historySaveTimers.get(key));
  const timer = setTimeout(() => {
    historySaveTimers.delete(key);
    // Asked again because the user may have signed out during the delay.
    if (signedOutHistoryUsers.has(userId)) return;
    saveRoomHistory(userId, room).catch((error: unknown) =>
      console.warn("[history] Couldn't keep a chat's history", error),
    );
  }, HISTORY_SAVE_DELAY_MS);
  historySaveTimers.set(key, timer);
}

/**
 * The raw event is stored undecrypted, so restoring has to decrypt it again.
 */
function toKeptEvent(roomId: string, eventId: string, event: MatrixEvent): KeptHistoryEvent {
  return {
    key: historyEventKey(roomId, eventId),
    roomId,
    ts: event.getTs(),
    counts: countsTowardHistory(event),
    raw: event.event,
  };
}

/** Writes what is new or changed, and deletes what was taken back. */
export async function saveRoomHistory(userId: string, room: Room): Promise<void> {
  const { roomId } = room;
  const fingerprintKey = (key: string): string => historyStateKey(userId, key);

  const liveKeys = new Set<string>();
  const changed: { record: KeptHistoryEvent; fingerprint: string }[] = [];
  const redacted: string[] = [];
  for (const event of room.getLiveTimeline().getEvents()) {
    const eventId = event.getId();
    // An event still being sent has a status and a local ID without the $. Stored now, it would
    // stay beside the final one under another key.
    if (!eventId?.startsWith("$") || event.status) continue;
    const record = toKeptEvent(roomId, eventId, event);
    const fingerprint = keptFingerprint(record.raw, record.counts);
    liveKeys.add(record.key);
    if (keptFingerprints.get(fingerprintKey(record.key)) !== fingerprint) changed.push({ record, fingerprint });
    const target = redactionTargetId(event);
    // The target may be long gone from the live timeline but still in the store, so its key comes
    // from the redaction.
    if (target) redacted.push(historyEventKey(roomId, target));
  }
  if (changed.length === 0 && redacted.length === 0) return;

  const database = await openHistoryDb(userId);
  const transaction = database.transaction(HISTORY_EVENTS_STORE, "readwrite");
  const events = transaction.objectStore(HISTORY_EVENTS_STORE);
  // Read before the first write: the events put below would otherwise count as common ground and
  // hide a gap.
  const storedKeys = await requestResult(events.index(HISTORY_ROOM_TS_INDEX).getAllKeys(roomRange(roomId)));
  // Nothing in common with the live timeline: messages are missing in between, and the room starts afresh.
  const outdated = storedKeys.some((key) => liveKeys.has(String(key))) ? [] : storedKeys;
  for (const key of outdated) events.delete(key);
  // Waits at the 50th, 100th and so on. Between its first and last request, await only requests of
  // this transaction: IndexedDB commits one that has nothing pending, and the next put would
  // throw.
  for (const [index, { record }] of changed.entries()) {
    const written = events.put(record);
    // Hundreds in one go would block the page.
    if (index % WRITTEN_AT_ONCE === WRITTEN_AT_ONCE - 1) await requestResult(written);
  }
  // After the writes, since a redacted event that is still in the timeline may have just been put.
  for (const key of redacted) events.delete(key);
  await trimRoomHistory(events, roomId);
  await transactionDone(transaction);

  for (const key of outdated) keptFingerprints.delete(fingerprintKey(String(key)));
  for (const { record, fingerprint } of changed) keptFingerprints.set(fingerprintKey(record.key), fingerprint);
  // The restore point lay among the events just deleted, so paging back from it would find nothing
  // that joins.
  if (outdated.length > 0) restoredOldestTs.delete(historyStateKey(userId, roomId));
}

/** Leaves the newest messages, and what came in between them. */
async function trimRoomHistory(events: IDBObjectStore, roomId: string): Promise<void> {
  const index = events.index(HISTORY_ROOM_TS_INDEX);
  const range = roomRange(roomId);
  // The count includes reactions and the like, so it can exceed the limit with too few messages to
  // trim. It only spares most saves from loading the records.
  if ((await requestResult(index.count(range))) <= HISTORY_MAX_COUNTED_EVENTS) return;
  const records: unknown[] = await requestResult(index.getAll(range));
  let counted = 0;
  for (const record of records.toReversed()) {
    if (!isKeptHistoryEvent(record)) continue;
    // Once 1000 have counted, whatever is older goes, whether it counts or not.
    if (counted >= HISTORY_MAX_COUNTED_EVENTS) events.delete(record.key);
    else if (record.counts) counted += 1;
  }
}
