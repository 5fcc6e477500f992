import { setRoomStore } from "../clientState.ts";

let worker: Worker | undefined;

export function startRoomWorker(): Worker {
  worker = new Worker(new URL("./worker.ts", import.meta.url), { type: "module" });
  return worker;
}

/**
 * Ends the worker, and with it its transactions and its copy of the rooms. Not by the store's own `destroy`: without a
 * worker that closes the database, and a closed one deletes itself at its next use.
 */
export function releaseRoomStore(): void {
  worker?.terminate();
  worker = undefined;
  setRoomStore(undefined);
}
