import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { decideAlert } from "../../alerts/decideAlert.ts";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../../cards/agentRequest.ts";
import { isGoalUpdateContent } from "../../goals/goalContent.ts";
import { readContent } from "../../messages/content/readContent.ts";
import { isFromBlocked } from "../../people/ignoredUsers.ts";
import { isRoutineTopicUpdate } from "../../topics/topicContent.ts";
import { isOfDeletedTopic, listEarlierReplies, threadReplies, threadRootOf, topicOfThread } from "../threadReplies.ts";
import { useThreadsStore } from "../threadsStore.ts";
import { contentAsNews } from "./contentAsNews.ts";
import { concernsUntil, mentionsMe } from "./concernsUntil.ts";
import { isMuted } from "./notifyLevel.ts";
import { getThreadsRead, threadReadUpTo } from "./threadReadMarks.ts";

/** Unread replies by root; only threads that have some. */
export type ThreadCounts = ReadonlyMap<string, number>;

export const NO_THREAD_COUNTS: ThreadCounts = new Map();

/**
 * The replies that the user hasn't seen, in the threads that concern them. A room counts none until its chat was open once,
 * unless told from when on. `readUpTo`: what came before is read, though no mark says so yet.
 */
export function countThreadUnread(
  client: MatrixClient,
  room: Room,
  unmarkedFrom = () => Infinity,
  readUpTo = 0,
): ThreadCounts {
  const marks = getThreadsRead(room);
  const since = marks.since ?? unmarkedFrom();
  if (since === Infinity) return NO_THREAD_COUNTS;
  // A mute lets mentions through, as it does outside of threads, unless another app has silenced these too.
  const isSilenced = isMuted(client, room.roomId)
    ? (reply: MatrixEvent) => !mentionsMe(room, reply) || decide(client, room, reply) === false
    : () => false;
  const counts = new Map<string, number>();
  for (const rootId of knownRoots(room)) {
    const from = Math.max(threadReadUpTo(room, rootId, marks), since, readUpTo);
    const replies = threadReplies(room, rootId);
    const unseen = replies.filter((reply) => reply.getTs() > from && isNews(client, room, reply) && !isSilenced(reply));
    if (unseen.length === 0) continue;
    const until = concernsUntil(client, room, rootId);
    const concernsMe = (reply: MatrixEvent) => reply.getTs() <= until || decide(client, room, reply) === true;
    const isDone = topicOfThread(room, rootId, replies)?.status === "done";
    const counted = unseen.filter((reply) => concernsMe(reply) && (!isDone || mentionsMe(room, reply)));
    if (counted.length > 0) counts.set(rootId, new Set(counted.map((reply) => reply.getId())).size);
  }
  return counts;
}

/** Its sender may have named the user among those who follow the thread, the beginning of which may not be at hand. */
const decide = (client: MatrixClient, room: Room, reply: MatrixEvent): boolean | null =>
  decideAlert(client, reply, room.myUserId, room.getJoinedMemberCount());

function knownRoots(room: Room): Set<string> {
  const summaries = useThreadsStore.getState().getThreads(room.roomId);
  const events = [...room.getLiveTimeline().getEvents(), ...listEarlierReplies(room)];
  return new Set([...events.flatMap((event) => threadRootOf(event) ?? []), ...summaries.map((one) => one.rootEventId)]);
}

function isNews(client: MatrixClient, room: Room, reply: MatrixEvent): boolean {
  const content = readContent(contentAsNews(reply));
  const me = room.myUserId;
  if (reply.getSender() === me || REQUEST_RESPONSE_CONTENT_KEY in content || isFromBlocked(client, reply)) return false;
  return !isRoutineTopicUpdate(content, me) && !isGoalUpdateContent(content) && !isOfDeletedTopic(room, reply);
}
