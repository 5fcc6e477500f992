import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { mentionsUser } from "../../messages/mentions/mentionsUser.ts";
import { findThreadRoot } from "../fetchedReplies.ts";
import { isOfDeletedTopic, threadReplies, topicOfThread } from "../threadReplies.ts";
import { useThreadsStore } from "../threadsStore.ts";
import { contentAsNews } from "./contentAsNews.ts";
import { notifiesOfAll } from "./notifyLevel.ts";
import { followsUntil, getThreadFollow } from "./threadFollows.ts";

/**
 * Up to when a thread's replies concern the user, however much later they are looked at. In a group, other people's threads
 * don't.
 */
export function concernsUntil(client: MatrixClient, room: Room, rootId: string): number {
  const me = client.getUserId();
  if (!me) return 0;
  if (room.getInvitedAndJoinedMemberCount() <= 2 || notifiesOfAll(client, room.roomId)) return Infinity;

  const root = findThreadRoot(room, rootId);
  const replies = threadReplies(room, rootId).filter((reply) => !isOfDeletedTopic(room, reply));
  const isMentioned = () => [root ?? [], replies].flat().some((event) => mentionsMe(room, event));
  const until = followsUntil({
    choice: getThreadFollow(client, rootId),
    rootSender: root?.getSender() ?? useThreadsStore.getState().getThread(room.roomId, rootId)?.rootMessage.sender,
    owner: topicOfThread(room, rootId, replies)?.owner,
    replies: replies.map((reply) => ({ sender: reply.getSender(), ts: reply.getTs() })),
    me,
  });
  return until < Infinity && isMentioned() ? Infinity : until;
}

export function mentionsMe(room: Room, event: MatrixEvent): boolean {
  return mentionsUser(contentAsNews(event), room.myUserId, room.getMember(room.myUserId)?.rawDisplayName);
}
