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

type DraftKind = "wyndlark_drafts" | "wyndlark_draft_edits" | "wyndlark_draft_replies";

/** What the device has no room for. It lives as long as the page. */
const unkept = new Map<string, object>();

const readRecord = (kind: DraftKind, userId: string, draftId: string): unknown =>
  unkept.get(`${kind}:${userId}:${draftId}`) ?? readUnsentRecord(kind, userId, draftId);

function saveRecord(kind: DraftKind, userId: string, draftId: string, record: object | undefined): void {
  const key = `${kind}:${userId}:${draftId}`;
  unkept.delete(key);
  if (!record) removeUnsentRecord(kind, userId, draftId);
  else if (!writeUnsentRecord(kind, userId, draftId, record)) unkept.set(key, record);
}

/** What a composer held last. Its draft ID is the room ID, or the thread's key. */
export function getDraft(userId: string, draftId: string): DraftRecord | undefined {
  const record = readRecord("wyndlark_drafts", userId, draftId);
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
  saveRecord("wyndlark_drafts", userId, draftId, draft.text ? draft : undefined);
}

/** Calls back when the user comes back from another tab and has changed a draft there, its reply or its edit included. */
export function onDraftElsewhere(userId: string, draftId: string, changed: () => void): () => void {
  const end = `:${userId}:${draftId}`;
  return onReturnToChanged((key) => key.startsWith("wyndlark_draft") && key.endsWith(end), changed);
}

/** The message that a composer was editing when the user left it, with the words so far. */
export function getEditDraft(userId: string, draftId: string): TimelineEvent | undefined {
  const event = readRecord("wyndlark_draft_edits", userId, draftId);
  return isTimelineEvent(event) ? event : undefined;
}

export function saveEditDraft(userId: string, draftId: string, event: TimelineEvent | undefined): void {
  saveRecord("wyndlark_draft_edits", userId, draftId, event);
}

/** The message that a composer is replying to. */
export function getReplyDraft(userId: string, draftId: string): TimelineEvent | undefined {
  const event = readRecord("wyndlark_draft_replies", userId, draftId);
  return isTimelineEvent(event) ? event : undefined;
}

export function saveReplyDraft(userId: string, draftId: string, event: TimelineEvent | undefined): void {
  saveRecord("wyndlark_draft_replies", userId, draftId, event && { ...event, reactions: [], readBy: [] });
}
