import { shownContentOf } from "../../../model/messages/content/resolveEditedContent.ts";
import { shownTextOf } from "../../../model/messages/content/shownText.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import type { DraftRecord } from "../../../model/unsent/drafts.ts";
import { readMentionsBack } from "../mentions/mentionLinks.ts";

/** What the box holds when an edit of a message begins. */
export function editableText(row: TimelineEvent): DraftRecord {
  const shown = shownContentOf(row);
  const { text, html } = shownTextOf(row, shown);
  const mentionsPeople = !row.editedContent && Boolean(shown.mentions?.user_ids?.length);
  return { text, mentions: html && mentionsPeople ? readMentionsBack(text, html) : [] };
}
