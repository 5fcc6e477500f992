import { useMemo } from "react";
import { useShallow } from "zustand/react/shallow";
import { getThreadInfo, type ThreadInfo } from "./getThreadInfo.ts";
import { useShownReplies } from "./shownReplies.ts";
import { useThreadsStore } from "./threadsStore.ts";
import type { ThreadMessagePreview, ThreadSummary } from "./threadSummary.ts";

/** How many rows a message's thread has, and who has answered there. */
export function useThreadInfo(roomId: string, rootId: string): Pick<ThreadInfo, "replyCount" | "participants"> {
  const summary = useThreadsStore((state) => summaryIn(state.threads[roomId], rootId));
  const known = useMemo(() => summary ?? getThreadInfo(roomId, rootId), [summary, roomId, rootId]);
  return { replyCount: useShownReplies(roomId, rootId, known.replyCount), participants: known.participants };
}

/** The newest words of a thread. The view draws again only when these change. */
export function useLastReply(roomId: string, rootId: string): ThreadMessagePreview | undefined {
  return useThreadsStore(useShallow((state) => summaryIn(state.threads[roomId], rootId)?.lastReply));
}

/** Every bubble asks at every change of any thread. */
const indexes = new WeakMap<readonly ThreadSummary[], Map<string, ThreadSummary>>();

function summaryIn(threads: readonly ThreadSummary[] | undefined, rootId: string): ThreadSummary | undefined {
  if (!threads) return undefined;
  if (!indexes.has(threads)) indexes.set(threads, new Map(threads.map((thread) => [thread.rootEventId, thread])));
  return indexes.get(threads)?.get(rootId);
}
