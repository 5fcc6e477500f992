import { isPlaceholderThreadMessage, type ThreadSummary } from "./threadSummary.ts";

/** What two sources know of one thread. Where both know something, the base counts. */
export function mergeThreadSummaries(base: ThreadSummary, other?: ThreadSummary): ThreadSummary {
  if (!other) return base;
  const baseRootIsKnown = !isPlaceholderThreadMessage(base.rootMessage);
  const otherRootIsKnown = !isPlaceholderThreadMessage(other.rootMessage);
  const baseReplyIsNewer = (base.lastReply?.timestamp ?? 0) >= (other.lastReply?.timestamp ?? 0);
  return {
    ...base,
    rootMessage: otherRootIsKnown && !baseRootIsKnown ? other.rootMessage : base.rootMessage,
    replyCount: Math.max(base.replyCount, other.replyCount),
    lastReply: baseReplyIsNewer ? base.lastReply : other.lastReply,
    participants: [...new Set([...base.participants, ...other.participants])],
  };
}

/** The current threads, less the dropped ones, each with what the incoming list adds to it; new threads follow. */
export function mergeThreadLists(
  current: readonly ThreadSummary[],
  incoming: readonly ThreadSummary[],
  droppedRoots: ReadonlySet<string> = new Set(),
): ThreadSummary[] {
  const merged = new Map<string, ThreadSummary>();
  for (const thread of current) {
    if (!droppedRoots.has(thread.rootEventId)) merged.set(thread.rootEventId, thread);
  }
  for (const thread of incoming) {
    const known = merged.get(thread.rootEventId);
    merged.set(thread.rootEventId, known ? mergeThreadSummaries(known, thread) : thread);
  }
  return [...merged.values()];
}

/**
 * Takes in the server's own list. Its replies count over what was known, else a deleted reply would stay readable,
 * unless a reply came in after the server was asked.
 */
export function takeServerThreads(
  current: readonly ThreadSummary[],
  fromServer: readonly ThreadSummary[],
  droppedRoots: ReadonlySet<string>,
  askedAt: number,
): ThreadSummary[] {
  const answers = new Map(fromServer.map((thread) => [thread.rootEventId, thread]));
  return mergeThreadLists(current, fromServer, droppedRoots).map((thread) => {
    const answer = answers.get(thread.rootEventId);
    if (!answer || (thread.lastReply?.timestamp ?? 0) > askedAt) return thread;
    return { ...thread, replyCount: answer.replyCount, lastReply: answer.lastReply };
  });
}

/**
 * A room's threads as its chat view found them, with what was known of each before.
 * Threads that only the server's last list names stay behind them; others are gone.
 */
export function rebuildThreadList(
  incoming: readonly ThreadSummary[],
  fromServer: readonly ThreadSummary[],
  current: readonly ThreadSummary[],
): ThreadSummary[] {
  const known = new Map([...fromServer, ...current].map((thread) => [thread.rootEventId, thread]));
  const roots = new Set(incoming.map((thread) => thread.rootEventId));
  return [
    ...incoming.map((thread) => mergeThreadSummaries(thread, known.get(thread.rootEventId))),
    ...fromServer
      .filter((thread) => !roots.has(thread.rootEventId))
      .map((thread) => known.get(thread.rootEventId) ?? thread),
  ];
}
