import type { MatrixClient } from "matrix-js-sdk";
import type { MessageContent } from "../../../model/messages/content/readContent.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import { replyContent, withoutReply } from "../content/replyContent.ts";
import { contentOf, type OwnMessage, repliedIdOf } from "./ownMessages.ts";

/**
 * What a message answers may be gone by the time that it goes out. Deleted words are for nobody to read in a quote, and
 * what was refused, or deleted before it had an ID, nobody else could ever find.
 */
export function contentToSend(client: MatrixClient, message: OwnMessage): MessageContent {
  const content = contentOf(message);
  const repliedId = repliedIdOf(message);
  if (!repliedId) return content;
  if (!isServerEventId(repliedId)) return withoutReply(content);
  // A thread's replies carry no quote.
  const quotes = !content["m.relates_to"]?.rel_type;
  const isDeleted = client.getRoom(message.row.roomId)?.findEventById(repliedId)?.isRedacted();
  return quotes && isDeleted ? replyContent(withoutReply(content), repliedId) : content;
}
