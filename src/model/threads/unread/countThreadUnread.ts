import { EventType, type MatrixClient, type MatrixEvent, NotificationCountType, type Room } from "matrix-js-sdk";
import { isGoalUpdateContent } from "../../goals/goalContent.ts";
import { isRoutineTopicUpdate } from "../../topics/topicContent.ts";
import { isOfDeletedTopic, threadReplies, threadRootOf, topicOfThread } from "../threadReplies.ts";
import { useThreadsStore } from "../threadsStore.ts";
import { inThread, mentionsMe } from "./inThread.ts";
import { isMuted } from "./notifyLevel.ts";
import { getThreadsRead, threadReadFrom, threadReadUpTo } from "./threadReadMarks.ts";

/** Unread replies by root; only threads that have some. */
export type ThreadCounts = ReadonlyMap<string, number>;

export const NO_THREAD_COUNTS: ThreadCounts = new Map();

/** The replies that the user hasn't seen, in the threads that concern them. */
export function countThreadUnread(client: MatrixClient, room: Room, upTo = Infinity): ThreadCounts {
  const marks = getThreadsRead(room);
  if (!marks.since || isMuted(client, room.roomId)) return NO_THREAD_COUNTS;
  const counts = new Map<string, number>();
  for (const rootId of knownRoots(room)) {
    const from = Math.max(threadReadUpTo(room, rootId, marks), marks.since);
    const replies = threadReplies(room, rootId);
    const unseen = replies.filter((reply) => reply.getTs() > from && reply.getTs() <= upTo && isNews(room, reply));
    if (unseen.length === 0 || !inThread(client, room, rootId)) continue;
    const isDone = topicOfThread(room, rootId, replies)?.status === "done";
    const counted = isDone ? unseen.filter((reply) => mentionsMe(room, reply)) : unseen;
    if (counted.length > 0) counts.set(rootId, new Set(counted.map((reply) => reply.getId())).size);
  }
  return counts;
}

/** Replies that the server counts as unread, though they don't concern the user or were read in their thread. */
export function quietThreadReplies(client: MatrixClient, room: Room, since: number): number {
  const replies = new Map<string, number[]>();
  for (const event of room.getLiveTimeline().getEvents()) {
    const rootId = event.getTs() > since && threadRootOf(event);
    if (!rootId || event.getSender() === room.myUserId || event.getType() !== EventType.RoomMessage) continue;
    replies.set(rootId, [...(replies.get(rootId) ?? []), isOfDeletedTopic(room, event) ? 0 : event.getTs()]);
  }
  // A receipt that names the thread has taken its replies out of the server's number, though the room's own stands before them.
  const counted = (rootId: string) => room.getThreadUnreadNotificationCount(rootId, NotificationCountType.Total);
  let quiet = 0;
  for (const [rootId, times] of replies) {
    const quietUpTo = inThread(client, room, rootId) ? (threadReadFrom(room, rootId) ?? 0) : Infinity;
    quiet += Math.min(counted(rootId), times.filter((time) => time <= quietUpTo).length);
  }
  return quiet;
}

function knownRoots(room: Room): Set<string> {
  const summaries = useThreadsStore.getState().getThreads(room.roomId);
  const events = room.getLiveTimeline().getEvents();
  return new Set([...events.flatMap((event) => threadRootOf(event) ?? []), ...summaries.map((one) => one.rootEventId)]);
}

function isNews(room: Room, reply: MatrixEvent): boolean {
  const content = reply.getContent();
  const me = room.myUserId;
  const isRoutine = isRoutineTopicUpdate(content, me) || isGoalUpdateContent(content);
  return reply.getSender() !== me && !isRoutine && !isOfDeletedTopic(room, reply);
}
