/*
 * Reads and writes the kept rooms, apart from the page. They are one large record, copied whole at every start and
 * at every save: on the page's own thread nothing could be drawn or typed meanwhile.
 */
import { IndexedDBStoreWorker } from "matrix-js-sdk/lib/indexeddb-worker.js";

addEventListener("message", new IndexedDBStoreWorker((message) => postMessage(message)).onMessage);
