import { fitsOneEvent } from "../../media/sending/content/fitsOneEvent.ts";
import { FORWARDED_CONTENT_KEY } from "../../model/messages/content/eventContent.ts";
import { copiedTextOf } from "../../model/messages/content/shownText.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";

const COPIED_KEYS = [
  "msgtype",
  "url",
  "file",
  "info",
  "filename",
  "org.matrix.msc3245.voice",
  "org.matrix.msc1767.audio",
];

/** The message as its bubble shows it, edited and without a reply's quote. Relations, mentions and cards stay behind. */
export function forwardedContent(row: TimelineEvent): Record<string, unknown> {
  const { text, html } = copiedTextOf(row);
  const copied = COPIED_KEYS.map((key) => [key, row.content[key]]).filter(([, value]) => value !== undefined);
  const copy = { ...Object.fromEntries(copied), body: text, [FORWARDED_CONTENT_KEY]: { sender: row.sender } };
  const formatted = { ...copy, format: "org.matrix.custom.html", formatted_body: html };
  // A long text must not fail for its formatting.
  return html && fitsOneEvent(formatted, true) ? formatted : copy;
}
