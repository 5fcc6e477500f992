/*
 * Keeps one queue per room ID, made when first asked for. A queue made while sending is open opens
 * at once; closing also forgets the queues, so a room gets a new one afterwards.
 */
import { RoomQueue } from "./RoomQueue.ts";

const queues = new Map<string, RoomQueue>();
let areOpen = false;

/** The one queue of a room, shared by its chat and its threads. */
export function queueOf(roomId: string): RoomQueue {
  let queue = queues.get(roomId);
  if (!queue) {
    queue = new RoomQueue();
    queues.set(roomId, queue);
    if (areOpen) queue.open();
  }
  return queue;
}

export function openQueues(): void {
  areOpen = true;
  for (const queue of queues.values()) queue.open();
}

export function wakeQueues(): void {
  for (const queue of queues.values()) queue.wake();
}

export function closeQueues(): void {
  areOpen = false;
  for (const queue of queues.values()) queue.close();
  queues.clear();
}
