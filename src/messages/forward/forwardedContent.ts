import { FORWARDED_CONTENT_KEY } from "../../model/messages/content/eventContent.ts";
import { shownTextOf } from "../../model/messages/content/shownText.ts";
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
  const { text, html } = shownTextOf(row);
  const copied = COPIED_KEYS.map((key) => [key, row.content[key]]).filter(([, value]) => value !== undefined);
  return {
    ...Object.fromEntries(copied),
    body: text,
    ...(html && { format: "org.matrix.custom.html", formatted_body: html }),
    [FORWARDED_CONTENT_KEY]: { sender: row.sender },
  };
}
