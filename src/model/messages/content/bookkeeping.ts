import type { MatrixEvent } from "matrix-js-sdk";
import { REQUEST_RESPONSE_CONTENT_KEY } from "../../cards/agentRequest.ts";
import { isGoalUpdateContent } from "../../goals/goalContent.ts";
import { TOPIC_UPDATE_CONTENT_KEY } from "../../topics/topicContent.ts";
import { readContent } from "./readContent.ts";

/** Answers to cards and changes of topics and goals travel as messages, but nobody wrote them. */
export function isBookkeepingContent(content: Readonly<Record<string, unknown>>): boolean {
  return REQUEST_RESPONSE_CONTENT_KEY in content || TOPIC_UPDATE_CONTENT_KEY in content || isGoalUpdateContent(content);
}

/** An edit can leave the mark out, and the message stays what it was. */
export function isBookkeeping(event: MatrixEvent): boolean {
  return isBookkeepingContent(readContent(event.getOriginalContent()));
}
