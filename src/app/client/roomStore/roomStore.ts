import { IndexedDBStore, type MatrixClient, MemoryStore } from "matrix-js-sdk";
import { withTimeout } from "../../waiting/withTimeout.ts";
import { setRoomStore } from "../clientState.ts";
import { ROOM_STORE_DB_NAME } from "../wipeDatabases.ts";
import { releaseRoomStore, startRoomWorker } from "./roomWorker.ts";
import { noteServerCounts } from "./serverCounts.ts";

const OPEN_LIMIT_MS = 15_000;

/** The database of the kept rooms. Where its worker doesn't start, the library uses the database from the page. */
export function createRoomStore(): IndexedDBStore {
  return new IndexedDBStore({ indexedDB, dbName: ROOM_STORE_DB_NAME, workerFactory: startRoomWorker });
}

/** Answers whether rooms are kept there. Without the database the client runs in memory, and starts afresh each time. */
export async function openRoomStore(client: MatrixClient, store: IndexedDBStore): Promise<boolean> {
  try {
    const opening = store.startup().then(() => store.getSavedSyncToken());
    // A database can be there without rooms, when the page died in its first sync.
    const hasRooms = Boolean(await withTimeout(opening, OPEN_LIMIT_MS, "Reading saved chats"));
    setRoomStore(store);
    forgetAges(store);
    if (hasRooms) readAhead(store);
    return hasRooms;
  } catch (error) {
    console.warn("[Store] Saved chats unavailable:", error);
    releaseRoomStore();
    // Without local storage: what it would keep there stays after a sign-out.
    client.store = new MemoryStore();
    return false;
  }
}

/** How long ago people were active is kept as of the last visit, and nothing tells when that was. */
function forgetAges(store: IndexedDBStore): void {
  for (const user of store.getUsers()) user.lastActiveAgo = Number.NaN;
}

/** The client asks for the rooms only once its encryption runs: the worker can get them ready in the meantime. */
function readAhead(store: IndexedDBStore): void {
  const { getSavedSync } = store;
  const rooms = getSavedSync().then((saved) => {
    noteServerCounts(saved?.roomsData.join);
    return saved;
  });
  store.getSavedSync = () => {
    store.getSavedSync = getSavedSync;
    return rooms;
  };
}
