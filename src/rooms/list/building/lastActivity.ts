import { EventType, type MatrixEvent } from "matrix-js-sdk";
import { isBookkeeping } from "../../../model/messages/content/bookkeeping.ts";
import { isEdit } from "../previews/pickPreviewEvent.ts";

type NotifyFilter = (event: MatrixEvent) => boolean;

/** When something last happened that moves a chat up the list. Never before `known`, where the search can stop. */
export function lastActivityTs(events: readonly MatrixEvent[], me: string, notifies: NotifyFilter, known = 0): number {
  const newest = events.findLast((event) => event.getTs() <= known || isActivityEvent(event, me, notifies));
  return Math.max(known, (newest ?? events[0])?.getTs() ?? 0);
}

function isActivityEvent(event: MatrixEvent, me: string, notifies: NotifyFilter): boolean {
  if (event.isRedacted() || isEdit(event)) return false;
  if (event.isDecryptionFailure()) return true;
  switch (event.getType()) {
    case EventType.RoomMessage:
      return !isBookkeeping(event) && (event.getSender() === me || notifies(event));
    case EventType.CallInvite:
    case EventType.RoomCreate:
      return true;
    case EventType.RoomMember:
      return event.getStateKey() === me && event.getContent().membership !== event.getPrevContent().membership;
    default:
      return false;
  }
}
