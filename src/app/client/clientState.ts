import type { IndexedDBStore, MatrixClient } from "matrix-js-sdk";

/*
 * The one Matrix client of the page. Kept in a module without imports of the app, so that everything can reach it.
 */
let activeClient: MatrixClient | undefined;
let roomStore: IndexedDBStore | undefined;
let startUnderWay: Promise<MatrixClient> | undefined;

/** The running client. It exists before it can serve views: those wait for `clientReady` and `cryptoReady` of the session. */
export function getClient(): MatrixClient | undefined {
  return activeClient;
}

export function setActiveClient(client: MatrixClient | undefined): void {
  activeClient = client;
}

/** The database behind the running client's rooms; none while it runs in memory only. */
export function getRoomStore(): IndexedDBStore | undefined {
  return roomStore;
}

export function setRoomStore(store: IndexedDBStore | undefined): void {
  roomStore = store;
}

export function getStartUnderWay(): Promise<MatrixClient> | undefined {
  return startUnderWay;
}

export function setStartUnderWay(start: Promise<MatrixClient> | undefined): void {
  startUnderWay = start;
}
