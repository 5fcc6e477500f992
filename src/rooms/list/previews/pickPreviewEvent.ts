import { Direction, EventType, type MatrixEvent, RelationType, type Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../../../model/cards/agentRequest.ts";
import { isGoalUpdateContent } from "../../../model/goals/goalContent.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../../model/topics/topicContent.ts";

export const PREVIEW_EVENT_TYPES: readonly string[] = [
  EventType.RoomMessage,
  EventType.RoomMessageEncrypted,
  EventType.CallInvite,
];

/** The newest event that says something. An edit stands in only while no message at all is known. */
export function pickPreviewEvent(events: readonly MatrixEvent[]): MatrixEvent | undefined {
  const isStandIn = (event: MatrixEvent) =>
    isPreviewable(event) && !event.isDecryptionFailure() && !isUndecrypted(event) && !isWithdrawn(event, events);
  return events.findLast((event) => !isEdit(event) && isPreviewable(event)) ?? events.findLast(isStandIn);
}

/** Deleted, or the edit of a message that is; that message itself may not be among the events. */
export function isWithdrawn(event: MatrixEvent, events: readonly MatrixEvent[]): boolean {
  if (event.isRedacted()) return true;
  const targetId = isEdit(event) ? event.relationEventId : undefined;
  if (!targetId) return false;
  return events.some(
    (other) => redactionTargetId(other) === targetId || (other.getId() === targetId && other.isRedacted()),
  );
}

export const isEdit = (event: MatrixEvent): boolean => event.isRelation(RelationType.Replace);

/** Still to be decrypted. One that failed has the type of a message. */
export function isUndecrypted(event: MatrixEvent): boolean {
  return event.getType() === EventType.RoomMessageEncrypted && !event.isRedacted();
}

/** Answers to cards and changes of topics and goals travel as messages, but nobody wrote them. */
export function isBookkeeping(event: MatrixEvent): boolean {
  const content = readContent(event.getContent());
  if (REQUEST_RESPONSE_CONTENT_KEY in content || isGoalUpdateContent(content)) return true;
  return TOPIC_UPDATE_CONTENT_KEY in readContent(event.getOriginalContent());
}

/** There is nothing before the live timeline that the user may read. */
export function reachedRoomStart(room: Room): boolean {
  const timeline = room.getLiveTimeline();
  if (timeline.getPaginationToken(Direction.Backward) === null) return true;
  return timeline.getEvents().some((event) => event.getType() === EventType.RoomCreate && event.isState());
}

function isPreviewable(event: MatrixEvent): boolean {
  return PREVIEW_EVENT_TYPES.includes(event.getType()) && !event.isRedacted() && !isBookkeeping(event);
}
