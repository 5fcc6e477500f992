import type { MatrixClient, Room } from "matrix-js-sdk";
import { threadReplies, threadRootOfContent, topicOfThread } from "../../model/threads/threadReplies.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { THREAD_RECENT_MS } from "../../model/threads/unread/threadFollows.ts";

/** More would make the field longer than the message. */
const THREAD_FOR_MAX = 50;

interface ThreadFacts {
  rootSender?: string;
  /** Of the topic that the thread is. */
  owner?: string;
  replies: readonly { sender?: string; ts: number }[];
  /** Of the reply that is going out. */
  sender: string;
  now: number;
  isMember(userId: string): boolean;
}

/** Whom a reply concerns: who began the thread, who owns its topic, and who has lately answered in it. */
export function threadFollowers({ rootSender, owner, replies, sender, now, isMember }: ThreadFacts): string[] {
  const recent = replies.filter((reply) => now - reply.ts <= THREAD_RECENT_MS).map((reply) => reply.sender);
  return [...new Set([rootSender, owner, ...recent])]
    .filter((userId) => userId !== undefined && userId !== sender && isMember(userId))
    .slice(0, THREAD_FOR_MAX) as string[];
}

/** The followers of the thread in which a message is about to go out. Null where that makes no difference. */
export function threadForTargets(
  client: MatrixClient,
  room: Room,
  content: Readonly<Record<string, unknown>>,
): string[] | null {
  const rootId = threadRootOfContent(content);
  if (!rootId || room.getJoinedMemberCount() <= 2) return null;
  const root = room.findEventById(rootId);
  const replies = threadReplies(room, rootId);
  return threadFollowers({
    rootSender: root?.getSender() ?? useThreadsStore.getState().getThread(room.roomId, rootId)?.rootMessage.sender,
    owner: topicOfThread(room, rootId, replies)?.owner,
    replies: replies.map((reply) => ({ sender: reply.getSender(), ts: reply.getTs() })),
    sender: client.getSafeUserId(),
    now: Date.now(),
    isMember: (userId) => room.getMember(userId)?.membership === "join",
  });
}
