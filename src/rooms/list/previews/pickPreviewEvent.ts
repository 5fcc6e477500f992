import { Direction, EventType, type MatrixClient, type MatrixEvent, RelationType, type Room } from "matrix-js-sdk";
import { redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { isBookkeeping } from "../../../model/messages/content/bookkeeping.ts";
import { isFromBlocked } from "../../../model/people/ignoredUsers.ts";

export const PREVIEW_EVENT_TYPES: readonly string[] = [
  EventType.RoomMessage,
  EventType.RoomMessageEncrypted,
  EventType.CallInvite,
];

/** The newest event that says something to this user. An edit stands in only while no message at all is known. */
export function pickPreviewEvent(events: readonly MatrixEvent[], client?: MatrixClient): MatrixEvent | undefined {
  const isPreviewable = (event: MatrixEvent) => saysSomething(event) && !(client && isFromBlocked(client, event));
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

/** There is nothing before the live timeline that the user may read. */
export function reachedRoomStart(room: Room): boolean {
  const timeline = room.getLiveTimeline();
  if (timeline.getPaginationToken(Direction.Backward) === null) return true;
  return timeline.getEvents().some((event) => event.getType() === EventType.RoomCreate && event.isState());
}

function saysSomething(event: MatrixEvent): boolean {
  return PREVIEW_EVENT_TYPES.includes(event.getType()) && !event.isRedacted() && !isBookkeeping(event);
}
