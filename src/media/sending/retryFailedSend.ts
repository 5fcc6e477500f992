import { getClient } from "../../app/client/clientState.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { withRepliedId } from "./content/replyContent.ts";
import { ownMessages } from "./own/ownMessages.ts";
import { queueFile, queueText } from "./own/queueOwnMessage.ts";
import { changeRepliesTo } from "./own/settleOwnMessage.ts";
import { dropOwnMessage } from "./own/withdrawOwnMessage.ts";
import { queueOf } from "./queue/roomQueues.ts";

/** The Retry button of a failed row. */
export function retryFailedSend({ roomId, eventId }: TimelineEvent): void {
  const client = getClient();
  const message = ownMessages.get(eventId);
  if (!client || !message) return;
  if (!message.refused) return queueOf(roomId).wake();

  // The client takes a transaction ID only once, so a refused message is written anew.
  const { txnId, file, row } = message;
  const newId = file ? queueFile(client, file.attachment) : queueText(client, roomId, row.content);
  changeRepliesTo(message, (content) => withRepliedId(content, txnId, newId));
  dropOwnMessage(client, message);
}
