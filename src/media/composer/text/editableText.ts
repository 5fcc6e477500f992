import { getClient } from "../../../app/client/clientState.ts";
import { shownContentOf } from "../../../model/messages/content/resolveEditedContent.ts";
import { shownTextOf } from "../../../model/messages/content/shownText.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import type { DraftRecord } from "../../../model/unsent/drafts.ts";
import { toMentionCandidate } from "../mentions/mentionCandidates.ts";
import { readMentionsBack } from "../mentions/mentionLinks.ts";

/** What the box holds when an edit of a message begins. */
export function editableText(row: TimelineEvent): DraftRecord {
  const shown = shownContentOf(row);
  const { text, html } = shownTextOf(row, shown);
  const userIds = shown.mentions?.user_ids ?? [];
  if (row.editedContent || !html || userIds.length === 0) return { text, mentions: [] };
  const room = getClient()?.getRoom(row.roomId);
  const people = userIds.flatMap((userId) => room?.getMember(userId) ?? []).map(toMentionCandidate);
  return { text, mentions: readMentionsBack(text, html, people) };
}
