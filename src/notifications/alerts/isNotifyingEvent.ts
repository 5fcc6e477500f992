/*
 * Decides in steps whether an event notifies the user. Routine topic updates and goal updates
 * never do. Next, a verdict of true or false from decideAlert is final; only without one do the
 * push rules count, and they silence the event only with an explicit false.
 */
import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { isGoalUpdateContent } from "../../agents/goals/goalContent.ts";
import { isRoutineTopicUpdate } from "../../agents/topics/topicContent.ts";
import { readContent } from "../../messages/rows/readContent.ts";
import { inThread } from "../threads/inThread.ts";
import { decideAlert } from "./decideAlert.ts";

/** Whether somebody else's event concerns the user enough to notify them. */
export function isNotifyingEvent(client: MatrixClient, event: MatrixEvent, me: string, room: Room): boolean {
  const content = readContent(event.getContent());
  if (isRoutineTopicUpdate(content, me) || isGoalUpdateContent(content)) return false;
  const verdict = decideAlert(client, event, me, room.getJoinedMemberCount(), (root) => inThread(client, room, root));
  return verdict ?? client.getPushActionsForEvent(event, true)?.notify !== false;
}
