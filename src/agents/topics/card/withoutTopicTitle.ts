import { isRecord } from "../../../app/values/isRecord.ts";
import { TOPIC_CONTENT_KEY } from "../topicContent.ts";

/** The text of a topic's first message, which begins with the title for those who see no card. */
export function withoutTopicTitle(text: string, content: Readonly<Record<string, unknown>>): string {
  const start = content[TOPIC_CONTENT_KEY];
  const title = isRecord(start) && typeof start.title === "string" ? start.title : "";
  if (!title || !text.startsWith(title)) return text;
  const rest = text.slice(title.length);
  return !rest || /^\s/.test(rest) ? rest.trimStart() : text;
}
