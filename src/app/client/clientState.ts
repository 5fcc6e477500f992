import type { IndexedDBStore, MatrixClient } from "matrix-js-sdk";

/*
 * The one Matrix client of the page. Kept in a module without imports of the app, so that everything can reach it.
 */
let activeClient: MatrixClient | undefined;
let roomStore: IndexedDBStore | undefined;
let startUnderWay: Promise<MatrixClient> | undefined;

/** What ends the session on this device once its access token or its encryption is lost. */
type SessionLostHandler = (client: MatrixClient, error?: Error) => void;

let sessionLostHandler: SessionLostHandler | undefined;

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

/** Ending a session needs the client's start, and the start needs the ending: the page's boot hands the latter in here. */
export function setRevokedSessionHandler(handler: SessionLostHandler): void {
  sessionLostHandler = handler;
}

export function sessionLost(client: MatrixClient, error?: Error): void {
  sessionLostHandler?.(client, error);
}
