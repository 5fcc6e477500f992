import { openDatabase, requestResult } from "../../../app/storage/openDatabase.ts";
import { historyEventKey } from "./keptHistoryEvent.ts";

export const HISTORY_EVENTS_STORE = "events";
export const HISTORY_ROOM_TS_INDEX = "room_ts";

export const historyDbName = (userId: string): string => `wyndlark-history:${userId}`;

/** Open until the page goes. */
export const historyDbs = new Map<string, Promise<IDBDatabase>>();

/** Their history is never opened again in this page. */
export const signedOutHistoryUsers = new Set<string>();

export const hasHistoryDatabases = (): boolean => typeof indexedDB !== "undefined";

export function openHistoryDb(userId: string): Promise<IDBDatabase> {
  if (signedOutHistoryUsers.has(userId)) return Promise.reject(new Error("This account signed out"));
  const open = historyDbs.get(userId);
  if (open) return open;

  const opening = openDatabase(historyDbName(userId), 2, createStores);
  historyDbs.set(userId, opening);
  const drop = () => {
    if (historyDbs.get(userId) === opening) historyDbs.delete(userId);
  };
  // Phones close the databases of an app that was in the background for long.
  opening.then((database) => database.addEventListener("close", drop), drop);
  return opening;
}

function createStores(database: IDBDatabase): void {
  // Earlier versions kept each room as one record.
  if (database.objectStoreNames.contains("rooms")) database.deleteObjectStore("rooms");
  if (database.objectStoreNames.contains(HISTORY_EVENTS_STORE)) return;
  const events = database.createObjectStore(HISTORY_EVENTS_STORE, { keyPath: "key" });
  events.createIndex(HISTORY_ROOM_TS_INDEX, ["roomId", "ts"]);
}

/** A room's events in the index, up to a time. */
export function roomRange(roomId: string, untilTs = Infinity): IDBKeyRange {
  return IDBKeyRange.bound([roomId, -Infinity], [roomId, untilTs]);
}

export async function hasKeptEvent(userId: string, roomId: string, eventId: string): Promise<boolean> {
  const database = await openHistoryDb(userId);
  const events = database.transaction(HISTORY_EVENTS_STORE, "readonly").objectStore(HISTORY_EVENTS_STORE);
  return (await requestResult(events.count(historyEventKey(roomId, eventId)))) > 0;
}
