import { Direction, type EventTimeline, type MatrixClient, type MatrixEvent, type Room } from "matrix-js-sdk";
import { decryptWithEdit } from "../../app/client/events/fetchedEvents.ts";
import { deletedIds, loadedEvents } from "../../app/client/events/loadedEvents.ts";
import { hasHistoryDatabases } from "../../model/messages/history/historyDatabase.ts";
import { type KeptHistoryEvent, keptFingerprint } from "../../model/messages/history/keptHistoryEvent.ts";
import { endOfKeptHistory, readKeptEvents } from "../../model/messages/history/readKeptHistory.ts";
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
  if (!userId) return 0;
  restoredOldestTs.delete(historyStateKey(userId, room.roomId));
  try {
    const timeline = room.getLiveTimeline();
    const untilTs = await endOfKeptHistory(room);
    return untilTs === undefined ? 0 : await putBack(client, room, timeline, untilTs, HISTORY_RESTORE_COUNT);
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
    return await putBack(client, room, room.getLiveTimeline(), oldestTs, HISTORY_OLDER_PAGE);
  } catch {
    return 0;
  }
}

/** For a timeline that no longer begins where the last kept events were put back. */
export function forgetRestorePoint(room: Room): void {
  restoredOldestTs.delete(historyStateKey(room.myUserId, room.roomId));
}

async function putBack(
  client: MatrixClient,
  room: Room,
  timeline: EventTimeline,
  untilTs: number,
  count: number,
): Promise<number> {
  // What was deleted while the app was closed is still whole in the kept copy.
  const held = loadedEvents(room);
  const leftOut = new Set([...held.map((event) => event.getId()), ...deletedIds(held)]);
  const kept = await readKeptEvents(room, untilTs, count, (eventId) => leftOut.has(eventId));
  const events = await toReadableEvents(client, room, kept);
  const [oldest] = kept;
  // A sync with a gap may have begun a new timeline meanwhile, which these don't join.
  if (!oldest || room.getLiveTimeline() !== timeline) {
    forgetRestorePoint(room);
    return 0;
  }
  restoredOldestTs.set(historyStateKey(room.myUserId, room.roomId), oldest.ts);
  room.getUnfilteredTimelineSet().addEventsToTimeline(events.toReversed(), true, false, timeline, null);
  timeline.setPaginationToken(null, Direction.Backward);
  return events.length;
}

async function toReadableEvents(
  client: MatrixClient,
  room: Room,
  kept: readonly KeptHistoryEvent[],
): Promise<MatrixEvent[]> {
  for (const { key, raw, counts } of kept) {
    keptFingerprints.set(historyStateKey(room.myUserId, key), keptFingerprint(raw, counts));
  }
  const events = kept.map(({ raw }) => client.getEventMapper({ decrypt: false })({ ...raw, room_id: room.roomId }));
  // What can't be decrypted shows as such.
  await Promise.allSettled(events.map((event) => decryptWithEdit(client, event)));
  return events;
}
