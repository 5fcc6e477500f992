import { ClientEvent, EventType, type MatrixClient } from "matrix-js-sdk";
import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { keptThreadsByRoom, keptThreadsKey } from "./keptThreadLists.ts";
import { useThreadsStore } from "./threadsStore.ts";

let generation = 0;

/** Changes whenever threads are forgotten: what was asked of the server before that is no longer wanted. */
export const keptThreadsGeneration = (): number => generation;

/**
 * Summaries leave out blocked people, and loaded replies lack what these wrote meanwhile. Both are asked for anew once
 * somebody is blocked or unblocked.
 */
export function forgetThreadsAfterBlocking(client: MatrixClient): void {
  client.on(ClientEvent.AccountData, (event) => {
    if (event.getType() === EventType.IgnoredUserList) forgetKeptThreads(client.getSafeUserId());
  });
}

/** Forgets every thread; of the given user also what is kept on the device. */
export function forgetKeptThreads(userId?: string): void {
  generation += 1;
  keptThreadsByRoom.clear();
  useThreadsStore.setState({ threads: {}, fetchStatus: {} });
  if (userId) deviceStorage.remove(keptThreadsKey(userId));
}
