import { translate } from "../../text/translate.ts";
import {
  isPlaceholderThreadMessage,
  type ThreadMessagePreview,
  type ThreadSummary,
  UNKNOWN_SENDER,
} from "./threadSummary.ts";

/** What two sources know of one thread. Where both know something, the base counts. */
export function mergeThreadSummaries(base: ThreadSummary, other?: ThreadSummary): ThreadSummary {
  if (!other) return base;
  return {
    ...base,
    rootMessage: howKnown(other.rootMessage) > howKnown(base.rootMessage) ? other.rootMessage : base.rootMessage,
    replyCount: Math.max(base.replyCount, other.replyCount),
    lastReply: newerReply(base.lastReply, other.lastReply),
    participants: [...new Set([...base.participants, ...other.participants])],
  };
}

/** Of a first message that was deleted, the sender is all that can be known; of a blocked person's, that it can't be had. */
function howKnown(message: ThreadMessagePreview): number {
  if (!isPlaceholderThreadMessage(message)) return 3;
  if (message.sender && message.sender !== UNKNOWN_SENDER) return 2;
  return message.body === translate("shared.previews.threadUnavailable") ? 1 : 0;
}

function newerReply(base?: ThreadMessagePreview, other?: ThreadMessagePreview): ThreadMessagePreview | undefined {
  if (!base || !other) return base ?? other;
  // One that a key opened stays open, whoever has asked without that key.
  const isOpened = base.timestamp === other.timestamp && howKnown(other) > howKnown(base);
  return base.timestamp < other.timestamp || isOpened ? other : base;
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
 * Takes in the server's own list. Its replies count over what was known, else a deleted reply would stay readable. Those
 * that came in after a time, when the server may have answered already, are added by `countAfter`.
 */
export function takeServerThreads(
  current: readonly ThreadSummary[],
  fromServer: readonly ThreadSummary[],
  droppedRoots: ReadonlySet<string>,
  countAfter: (answer: ThreadSummary) => number,
): ThreadSummary[] {
  const answers = new Map(fromServer.map((thread) => [thread.rootEventId, thread]));
  return mergeThreadLists(current, fromServer, droppedRoots).map((thread) => {
    const answer = answers.get(thread.rootEventId);
    if (!answer?.replyCount) return thread;
    const news = countAfter(answer);
    return {
      ...thread,
      replyCount: answer.replyCount + news,
      lastReply: news > 0 ? thread.lastReply : answer.lastReply,
    };
  });
}

/**
 * A room's threads as its chat view found them, with what was known of each before. The view sees only what is loaded:
 * threads that the server has listed, or that were looked into, stay behind them for as long as they have replies.
 */
export function rebuildThreadList(
  incoming: readonly ThreadSummary[],
  current: readonly ThreadSummary[],
): ThreadSummary[] {
  const known = new Map(current.map((thread) => [thread.rootEventId, thread]));
  const found = incoming.map((thread) => mergeThreadSummaries(thread, known.get(thread.rootEventId)));
  for (const { rootEventId } of incoming) known.delete(rootEventId);
  return [...found, ...[...known.values()].filter(({ replyCount }) => replyCount > 0)];
}
