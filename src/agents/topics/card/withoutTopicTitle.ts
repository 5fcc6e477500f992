/*
 * Cuts a topic's title off the start of its message, as text or as HTML, along with the gap after
 * it. Both variants share withoutStart and differ in the escaping and in what counts as a gap.
 */
import { escapeHtml } from "../../../app/markup/escapeHtml.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { TOPIC_CONTENT_KEY } from "../../../model/topics/topicContent.ts";

type Content = Readonly<Record<string, unknown>>;

/** The text of a topic's first message, which begins with the title for those who see no card. */
export function withoutTopicTitle(text: string, content: Content): string {
  return withoutStart(text, titleOf(content), /^\s+/);
}

export function withoutTopicTitleHtml(html: string, content: Content): string {
  return withoutStart(html, escapeHtml(titleOf(content)), /^(?:\s|<br\s*\/?>)+/i);
}

function titleOf(content: Content): string {
  const start = content[TOPIC_CONTENT_KEY];
  return isRecord(start) && typeof start.title === "string" ? start.title : "";
}

/**
 * With the title "Ropes", "Ropes\n\nWho" becomes "Who" and "Ropes" becomes empty, but "Ropesmen"
 * stays whole, as no gap follows. The patterns must stay without the g flag: test would then move
 * the place where the next search starts.
 */
function withoutStart(words: string, title: string, gap: RegExp): string {
  if (!title || !words.startsWith(title)) return words;
  const rest = words.slice(title.length);
  return !rest || gap.test(rest) ? rest.replace(gap, "") : words;
}
