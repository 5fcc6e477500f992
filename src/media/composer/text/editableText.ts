import { getClient } from "../../../app/client/clientState.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import { stripReplyHtml } from "../../../model/messages/content/replyFallback.ts";
import { shownContentOf } from "../../../model/messages/content/resolveEditedContent.ts";
import { shownTextOf } from "../../../model/messages/content/shownText.ts";
import { readBareHtml } from "../../../model/messages/mentions/htmlMentions.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import type { DraftRecord } from "../../../model/unsent/drafts.ts";
import { toMentionCandidate } from "../mentions/mentionCandidates.ts";
import { mentionLink, readMentionsBack } from "../mentions/mentionLinks.ts";

/** What the box holds when an edit of a message begins. */
export function editableText(row: TimelineEvent): DraftRecord {
  const shown = shownContentOf(row);
  const { text, html } = shownTextOf(row, shown);
  const userIds = shown.mentions?.user_ids ?? [];
  const markdown = isInMarkdown(row);
  if (!html || userIds.length === 0) return { text, mentions: [], markdown };
  const room = getClient()?.getRoom(row.roomId);
  const people = userIds.flatMap((userId) => room?.getMember(userId) ?? []).map(toMentionCandidate);
  return { text, mentions: readMentionsBack(text, html, people), markdown };
}

/** The row for as long as its edit is put off: `editableText` then gives these words. */
export function withUnfinishedEdit(row: TimelineEvent, { text, mentions, markdown }: DraftRecord): TimelineEvent {
  const links = mentions.map(mentionLink).join("");
  return {
    ...row,
    editedContent: {
      body: text,
      format: "org.matrix.custom.html",
      formattedBody: markdown ? `<em>${links}</em>` : links,
      mentions: { user_ids: mentions.map(({ userId }) => userId) },
      editedAt: Date.now(),
      unsent: true,
    },
  };
}

/** Whether the message has ever been written in Markdown. Its text would stand there raw if an edit went without. */
function isInMarkdown({ content, editedContent }: TimelineEvent): boolean {
  const versions = [editedContent?.formattedBody, readContent(content).formatted_body];
  return versions.some((html = "") => readBareHtml(stripReplyHtml(html)) === undefined);
}
