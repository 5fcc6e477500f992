import type { MatrixEvent, Room } from "matrix-js-sdk";
import { isFromBlocked } from "../../people/ignoredUsers.ts";
import { isOfDeletedTopic, listEarlierReplies, threadRootOf } from "../../threads/threadReplies.ts";
import { contentAsNews } from "../../threads/unread/contentAsNews.ts";
import { threadReadFrom } from "../../threads/unread/threadReadMarks.ts";
import { mentionsUser } from "./mentionsUser.ts";

/** The loaded messages that mention the user and are not read yet. A thread has a read point of its own. */
export function findUnreadMentions(
  room: Room,
  myUserId: string,
  myDisplayName: string | undefined,
  readTs: number,
): MatrixEvent[] {
  const isUnread = (event: MatrixEvent) => {
    const root = threadRootOf(event);
    return event.getTs() > ((root ? threadReadFrom(room, root) : undefined) ?? readTs);
  };
  return [...listEarlierReplies(room), ...room.getLiveTimeline().getEvents()].filter(
    (event) =>
      event.getType() === "m.room.message" &&
      event.getSender() !== myUserId &&
      !event.isRedacted() &&
      !event.isRelation("m.replace") &&
      isUnread(event) &&
      mentionsUser(contentAsNews(event), myUserId, myDisplayName) &&
      !isFromBlocked(room.client, event) &&
      !isOfDeletedTopic(room, event),
  );
}
