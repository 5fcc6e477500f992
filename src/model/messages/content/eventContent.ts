import type { MatrixEvent } from "matrix-js-sdk";
import { keepDroppedKeys } from "../../../app/values/keepDroppedKeys.ts";
import { withoutKey } from "../../../app/values/withoutKey.ts";
import { keepRequest } from "../../cards/agentRequest.ts";
import { keepGoalKeys } from "../../goals/goalContent.ts";
import { keepTopicKeys } from "../../topics/topicContent.ts";
import { type MessageContent, readContent, type Relation } from "./readContent.ts";

/** Marks the copy of a message from elsewhere. */
export const FORWARDED_CONTENT_KEY = "com.wyndlark.forwarded";

/** What a message says now. An edit changes its words only: it stays the reply, copy, topic, goal or card that it was sent as. */
export function contentWithRelation(event: MatrixEvent): MessageContent {
  const firstContent = readContent(event.getOriginalContent());
  const words = keepDroppedKeys([FORWARDED_CONTENT_KEY], wordsOf(event), firstContent);
  const edited = keepGoalKeys(keepTopicKeys(words, firstContent), firstContent);
  const content = readContent(keepRequest(edited, firstContent));
  const relation = relationOf(event);
  if (content["m.relates_to"] === relation) return content;
  return relation ? { ...content, "m.relates_to": relation } : withoutKey(content, "m.relates_to");
}

/** The client would look for the words in an edit of the edit, which means nothing, and find none. */
function wordsOf(event: MatrixEvent): MessageContent {
  const edit = event.isRedacted() ? null : event.replacingEvent();
  return readContent(edit ? edit.getOriginalContent()["m.new_content"] : event.getContent());
}

/** Relations travel in the clear, so a message that can't be decrypted still has its own. */
export function relationOf(event: MatrixEvent): Relation | undefined {
  const relation = readContent(event.getOriginalContent())["m.relates_to"];
  return relation ?? (event.isDecryptionFailure() ? readContent(event.getWireContent())["m.relates_to"] : undefined);
}

/** The ID of the message that this one answers. */
export function replyTargetOf(content: Readonly<Record<string, unknown>>): string | undefined {
  return readContent(content)["m.relates_to"]?.["m.in_reply_to"]?.event_id || undefined;
}
