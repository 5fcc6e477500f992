import { getClient } from "../../app/client/clientState.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { ownMessages } from "./own/ownMessages.ts";
import { queueFile, queueText } from "./own/queueOwnMessage.ts";
import { dropOwnMessage } from "./own/withdrawOwnMessage.ts";
import { queueOf } from "./queue/roomQueues.ts";

/** The Retry button of a failed row. */
export function retryFailedSend({ roomId, eventId }: TimelineEvent): void {
  const client = getClient();
  const message = ownMessages.get(eventId);
  if (!client || !message) return;
  if (!message.refused) return queueOf(roomId).wake();

  // The client takes a transaction ID only once, so a refused message is written anew.
  if (message.file) queueFile(client, message.file.attachment);
  else queueText(client, roomId, message.row.content);
  dropOwnMessage(client, message);
}
