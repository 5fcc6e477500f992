import { deviceStorage } from "../../app/storage/quietStorage.ts";
import { keptThreadsByRoom, keptThreadsKey } from "./keptThreadLists.ts";
import { useThreadsStore } from "./threadsStore.ts";

let generation = 0;

/** Changes whenever threads are forgotten: what was asked of the server before that is no longer wanted. */
export const keptThreadsGeneration = (): number => generation;

/** Forgets every thread; of the given user also what is kept on the device. */
export function forgetKeptThreads(userId?: string): void {
  generation += 1;
  keptThreadsByRoom.clear();
  useThreadsStore.setState({ threads: {}, fetchStatus: {} });
  if (userId) deviceStorage.remove(keptThreadsKey(userId));
}
