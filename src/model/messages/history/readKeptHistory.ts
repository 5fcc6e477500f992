import type { Room } from "matrix-js-sdk";
import { requestResult } from "../../../app/storage/openDatabase.ts";
import {
  hasHistoryDatabases,
  hasKeptEvent,
  HISTORY_EVENTS_STORE,
  HISTORY_ROOM_TS_INDEX,
  openHistoryDb,
  roomRange,
} from "./historyDatabase.ts";
import { isKeptHistoryEvent, type KeptHistoryEvent } from "./keptHistoryEvent.ts";

/** Two messages that are sent at once can arrive in the other order than their times say. */
const SAME_MOMENT_MS = 1000;

/** Until when the kept events go on before what the client holds of a room. Nothing when there is a gap in between. */
export async function endOfKeptHistory(room: Room): Promise<number | undefined> {
  if (!hasHistoryDatabases()) return undefined;
  const events = room.getLiveTimeline().getEvents();
  const first = events.find((event) => event.getId()?.startsWith("$"));
  const firstId = first?.getId();
  if (!first || !firstId || !(await hasKeptEvent(room.myUserId, room.roomId, firstId))) return undefined;
  return first.getTs() + SAME_MOMENT_MS;
}

/** The newest kept events up to a time but for some, oldest first: as many as make the given count of messages. */
export async function readKeptEvents(
  { myUserId, roomId }: Room,
  untilTs: number,
  count: number,
  isLeftOut: (eventId: string) => boolean,
): Promise<KeptHistoryEvent[]> {
  const database = await openHistoryDb(myUserId);
  const events = database.transaction(HISTORY_EVENTS_STORE, "readonly").objectStore(HISTORY_EVENTS_STORE);
  const walk = events.index(HISTORY_ROOM_TS_INDEX).openCursor(roomRange(roomId, untilTs), "prev");
  const taken: KeptHistoryEvent[] = [];
  let counted = 0;
  for (let cursor = await requestResult(walk); cursor && counted < count; cursor = await requestResult(walk)) {
    const record: unknown = cursor.value;
    if (isKeptHistoryEvent(record) && !isLeftOut(record.raw.event_id ?? "")) {
      taken.push(record);
      if (record.counts) counted += 1;
    }
    cursor.continue();
  }
  return taken.toReversed();
}
