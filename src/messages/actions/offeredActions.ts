import { getClient } from "../../app/client/clientState.ts";
import { isServerEventId } from "../../model/messages/content/isServerEventId.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import type { MessageHandlers } from "../bubble/bubbleProps.ts";

/** The handlers that make sense for a row. What names the message to other people needs the server's ID for it. */
export function offeredHandlers(row: TimelineEvent, given: MessageHandlers, inThread: boolean): MessageHandlers {
  const { onReply, onDelete, onReact, onEdit, onPin, onThread } = given;
  if (!isServerEventId(row.eventId)) return { onReply, onDelete };
  return { onReply, onDelete, onReact, onEdit, onPin, onThread: inThread ? undefined : onThread };
}

export function mayPinIn(roomId: string): boolean {
  const client = getClient();
  const me = client?.getUserId();
  return Boolean(me && client?.getRoom(roomId)?.currentState.maySendStateEvent("m.room.pinned_events", me));
}

/** Whether the server may not have the message. */
export function isUnsent({ sendStatus }: TimelineEvent): boolean {
  return sendStatus !== undefined && sendStatus !== "sent";
}
