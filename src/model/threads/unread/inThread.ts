import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { mentionsUser } from "../../messages/mentions/mentionsUser.ts";
import { findThreadRoot } from "../fetchedReplies.ts";
import { isOfDeletedTopic, threadReplies, topicOfThread } from "../threadReplies.ts";
import { useThreadsStore } from "../threadsStore.ts";
import { contentAsNews } from "./contentAsNews.ts";
import { notifiesOfAll } from "./notifyLevel.ts";
import { followsThread, getThreadFollow } from "./threadFollows.ts";

/** Whether a thread's replies concern the user. In a group, other people's threads don't. */
export function inThread(client: MatrixClient, room: Room, rootId: string): boolean {
  const me = client.getUserId();
  if (!me) return false;
  if (room.getInvitedAndJoinedMemberCount() <= 2 || notifiesOfAll(client, room.roomId)) return true;

  const root = findThreadRoot(room, rootId);
  const replies = threadReplies(room, rootId).filter((reply) => !isOfDeletedTopic(room, reply));
  const follows = followsThread({
    choice: getThreadFollow(client, rootId),
    rootSender: root?.getSender() ?? useThreadsStore.getState().getThread(room.roomId, rootId)?.rootMessage.sender,
    owner: topicOfThread(room, rootId, replies)?.owner,
    replies: replies.map((reply) => ({ sender: reply.getSender(), ts: reply.getTs() })),
    me,
    now: Date.now(),
  });
  return follows || (root !== undefined && mentionsMe(room, root)) || replies.some((reply) => mentionsMe(room, reply));
}

export function mentionsMe(room: Room, event: MatrixEvent): boolean {
  return mentionsUser(contentAsNews(event), room.myUserId, room.getMember(room.myUserId)?.rawDisplayName);
}
