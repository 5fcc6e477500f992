import type { IContent, MatrixEvent } from "matrix-js-sdk";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../topics/topicContent.ts";

/**
 * What a message says to whoever hasn't read it. A change of a topic is judged as it was sent: a device that was away when
 * it was edited never hears of it, and all devices have to count alike.
 */
export function contentAsNews(event: MatrixEvent): IContent {
  // What was encrypted can be anything, also a text.
  const first = event.getOriginalContent();
  return first[TOPIC_UPDATE_CONTENT_KEY] === undefined ? event.getContent() : first;
}
