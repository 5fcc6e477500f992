import { isRecord } from "../../app/values/isRecord.ts";
import { isTimelineEvent, type TimelineEvent } from "../messages/timelineEvent.ts";
import { onReturnToChanged, readUnsentRecord, removeUnsentRecord, writeUnsentRecord } from "./unsentRecords.ts";

/** A mention in a text that isn't sent yet. The room as a whole is none: its word is found in the text. */
export interface MentionRef {
  userId: string;
  displayName: string;
  /** Where its "@" stands in the text. */
  position: number;
}

export interface DraftRecord {
  text: string;
  mentions: MentionRef[];
  /** It goes out as the HTML that its Markdown stands for. */
  markdown?: boolean;
  /** Words of an edit have come back into it, because their message was deleted meanwhile. */
  targetDeleted?: true;
  /** The saved texts that it may replace, where others can save one too. */
  known?: readonly string[];
}

function isMentionRef(value: unknown): value is MentionRef {
  return (
    isRecord(value) &&
    typeof value.userId === "string" &&
    typeof value.displayName === "string" &&
    typeof value.position === "number"
  );
}

/** What a composer held last. Its draft ID is the room ID, or the thread's key. */
export function getDraft(userId: string, draftId: string): DraftRecord | undefined {
  const record = readUnsentRecord("wyndlark_drafts", userId, draftId);
  if (!isRecord(record) || typeof record.text !== "string") return undefined;
  const { text } = record;
  const standsInText = ({ displayName, position }: MentionRef) =>
    position >= 0 && text.startsWith(`@${displayName}`, position);
  const mentions = Array.isArray(record.mentions) ? record.mentions.filter(isMentionRef) : [];
  return {
    text,
    mentions: mentions.filter((mention) => mention.userId !== "@all" && standsInText(mention)),
    ...(record.markdown === true && { markdown: true }),
    ...(record.targetDeleted === true && { targetDeleted: true }),
    ...(Array.isArray(record.known) && { known: record.known.filter((known) => typeof known === "string") }),
  };
}

export function saveDraft(userId: string, draftId: string, draft: DraftRecord): void {
  if (draft.text) writeUnsentRecord("wyndlark_drafts", userId, draftId, draft);
  else removeUnsentRecord("wyndlark_drafts", userId, draftId);
}

/** Calls back when the user comes back from another tab and has changed a draft there, its reply or its edit included. */
export function onDraftElsewhere(userId: string, draftId: string, changed: () => void): () => void {
  const end = `:${userId}:${draftId}`;
  return onReturnToChanged((key) => key.startsWith("wyndlark_draft") && key.endsWith(end), changed);
}

/** The message that a composer was editing when the user left it, with the words so far. */
export function getEditDraft(userId: string, draftId: string): TimelineEvent | undefined {
  const event = readUnsentRecord("wyndlark_draft_edits", userId, draftId);
  return isTimelineEvent(event) ? event : undefined;
}

export function saveEditDraft(userId: string, draftId: string, event: TimelineEvent | undefined): void {
  if (event) writeUnsentRecord("wyndlark_draft_edits", userId, draftId, event);
  else removeUnsentRecord("wyndlark_draft_edits", userId, draftId);
}

/** The message that a composer is replying to. */
export function getReplyDraft(userId: string, draftId: string): TimelineEvent | undefined {
  const event = readUnsentRecord("wyndlark_draft_replies", userId, draftId);
  return isTimelineEvent(event) ? event : undefined;
}

export function saveReplyDraft(userId: string, draftId: string, event: TimelineEvent | undefined): void {
  if (event) writeUnsentRecord("wyndlark_draft_replies", userId, draftId, { ...event, reactions: [], readBy: [] });
  else removeUnsentRecord("wyndlark_draft_replies", userId, draftId);
}
