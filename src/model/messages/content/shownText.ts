import type { TimelineEvent } from "../timelineEvent.ts";
import { replyTargetOf } from "./eventContent.ts";
import { bodyWithoutFallback, stripReplyHtml } from "./replyFallback.ts";
import { type ResolvedEdit, shownContentOf } from "./resolveEditedContent.ts";

interface ShownText {
  text: string;
  /** As its sender wrote it: not sanitised. */
  html?: string;
}

/** What the bubble of a row reads: its newest words, without the quote that a reply carries for older clients. */
export function shownTextOf(row: TimelineEvent, shown: ResolvedEdit = shownContentOf(row)): ShownText {
  const text = bodyWithoutFallback(row.content, shown.body);
  if (shown.format !== "org.matrix.custom.html" || !shown.formattedBody) return { text };
  return { text, html: replyTargetOf(row.content) ? stripReplyHtml(shown.formattedBody) : shown.formattedBody };
}
