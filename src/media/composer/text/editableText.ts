import type { TimelineEvent } from "../../../chat/timeline/timelineEvent.ts";
import type { DraftRecord } from "../../../chat/unsent/drafts.ts";
import { shownContentOf } from "../../../messages/rows/resolveEditedContent.ts";
import { shownTextOf } from "../../../messages/rows/shownText.ts";
import { readMentionsBack } from "../mentions/mentionLinks.ts";

/** What the box holds when an edit of a message begins. */
export function editableText(row: TimelineEvent): DraftRecord {
  const shown = shownContentOf(row);
  const { text, html } = shownTextOf(row, shown);
  const mentionsPeople = !row.editedContent && Boolean(shown.mentions?.user_ids?.length);
  return { text, mentions: html && mentionsPeople ? readMentionsBack(text, html) : [] };
}
