import { isGoalRootContent, isGoalUpdateContent } from "../../../model/goals/goalContent.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { allowsGoals } from "../allowsGoals.ts";

/** Other people find the message by the server's ID only, and a goal keeps neither goals nor changes of them. */
export function maySaveToGoal({ roomId, eventId, content }: TimelineEvent): boolean {
  return (
    isServerEventId(eventId) && !isGoalRootContent(content) && !isGoalUpdateContent(content) && allowsGoals(roomId)
  );
}
