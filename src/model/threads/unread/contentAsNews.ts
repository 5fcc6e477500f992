import type { MatrixEvent } from "matrix-js-sdk";
import { type MessageContent, readContent } from "../../messages/content/readContent.ts";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../topics/topicContent.ts";

/**
 * What a message says to whoever hasn't read it. A change of a topic is judged as it was sent: a device that was away when
 * it was edited never hears of it, and all devices have to count alike.
 */
export function contentAsNews(event: MatrixEvent): MessageContent {
  // What was encrypted can be anything, also a text.
  const first = event.getOriginalContent();
  return readContent(first[TOPIC_UPDATE_CONTENT_KEY] === undefined ? event.getContent() : first);
}
