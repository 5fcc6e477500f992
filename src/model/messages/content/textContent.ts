import type { ComposedMessage } from "../../unsent/composed.ts";
import type { MessageContent } from "./readContent.ts";

export function textContent({ body, format, formatted_body, "m.mentions": mentions }: ComposedMessage): MessageContent {
  return {
    msgtype: "m.text",
    body,
    ...(format && formatted_body && { format, formatted_body }),
    ...(mentions && (mentions.user_ids.length > 0 || mentions.room) && { "m.mentions": mentions }),
  };
}

/** Format and mentions stand only in the new content, or everybody mentioned would be alerted again. */
export function editContent(text: ComposedMessage, targetId: string): MessageContent {
  return {
    msgtype: "m.text",
    body: `* ${text.body}`,
    "m.new_content": textContent(text),
    "m.relates_to": { rel_type: "m.replace", event_id: targetId },
  };
}

/** A thread's replies carry no quote. */
export function threadContent(content: MessageContent, rootId: string, repliedId?: string): MessageContent {
  const reply = repliedId && { is_falling_back: false, "m.in_reply_to": { event_id: repliedId } };
  return { ...content, "m.relates_to": { rel_type: "m.thread", event_id: rootId, ...reply } };
}
