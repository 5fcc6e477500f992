import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { isGoalUpdateContent } from "../goals/goalContent.ts";
import { readContent } from "../messages/content/readContent.ts";
import { isFromBlocked } from "../people/ignoredUsers.ts";
import { concernsUntil } from "../threads/unread/concernsUntil.ts";
import { isRoutineTopicUpdate } from "../topics/topicContent.ts";
import { decideAlert } from "./decideAlert.ts";

/** Whether somebody else's event concerns the user enough to notify them. */
export function isNotifyingEvent(client: MatrixClient, event: MatrixEvent, me: string, room: Room): boolean {
  return !concernsNobody(event, me) && decideForRoom(client, event, me, room);
}

/** A routine change of a topic or a goal. */
export function concernsNobody(event: MatrixEvent, me: string): boolean {
  const content = readContent(event.getContent());
  return isRoutineTopicUpdate(content, me) || isGoalUpdateContent(content);
}

/** By the sender's fields and the user's choices; where these say nothing, by the push rules. */
export function decideForRoom(client: MatrixClient, event: MatrixEvent, me: string, room: Room): boolean {
  if (isFromBlocked(client, event)) return false;
  const inThread = (rootId: string) => event.getTs() <= concernsUntil(client, room, rootId);
  const verdict = decideAlert(client, event, me, room.getJoinedMemberCount(), inThread);
  return verdict ?? client.getPushActionsForEvent(event, true)?.notify !== false;
}
