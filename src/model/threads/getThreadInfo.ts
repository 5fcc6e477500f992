/*
 * Tells how many replies a message has and who wrote them. The first source that answers wins, and
 * the sources are never added together.
 */
import { getClient } from "../../app/client/clientState.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { threadReplies } from "./threadReplies.ts";
import { useThreadsStore } from "./threadsStore.ts";

export interface ThreadInfo {
  replyCount: number;
  participants: string[];
  hasReplies: boolean;
}

/**
 * Each sender counts once, in order of first appearance, and a missing one is left out.
 */
const infoOf = (replyCount: number, senders: readonly unknown[]): ThreadInfo => ({
  replyCount,
  participants: [...new Set(senders.filter((sender) => typeof sender === "string"))],
  hasReplies: replyCount > 0,
});

/** What is known of the replies to a message: from its summary, from the server's count, or from the events at hand. */
export function getThreadInfo(roomId: string, rootId: string): ThreadInfo {
  const summary = useThreadsStore.getState().getThread(roomId, rootId);
  // A summary counts even with zero replies.
  if (summary) return infoOf(summary.replyCount, summary.participants);
  const room = getClient()?.getRoom(roomId);
  if (!room) return infoOf(0, []);
  const counted = room.findEventById(rootId)?.getServerAggregatedRelation<unknown>("m.thread");
  if (isRecord(counted) && typeof counted.count === "number" && counted.count > 0) {
    // The server names only the latest reply here, so a count of 5 comes with one participant at
    // most.
    return infoOf(counted.count, isRecord(counted.latest_event) ? [counted.latest_event.sender] : []);
  }
  const senders = threadReplies(room, rootId).map((reply) => reply.getSender());
  return infoOf(senders.length, senders);
}
