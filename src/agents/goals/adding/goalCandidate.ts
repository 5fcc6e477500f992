/*
 * Turns messages from different sources into one shape that can be offered for a goal, and holds
 * the tests that decide what is offered. Timeline rows go through rowToCandidate, which applies
 * edits and then relies on toGoalCandidate for the common checks. The other functions tell what a
 * goal already has and why a message may concern it.
 */
import { type MediaKind, mediaKindOf } from "../../../model/files/mediaKind.ts";
import { readMediaContent } from "../../../model/files/readMediaContent.ts";
import { isGoalRootContent, isGoalUpdateContent } from "../../../model/goals/goalContent.ts";
import type { GoalRecord } from "../../../model/goals/goalRecord.ts";
import { readContent } from "../../../model/messages/content/readContent.ts";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { translate } from "../../../text/translate.ts";

/** A message that could be saved to a goal. */
export interface GoalCandidate {
  eventId: string;
  sender: string;
  ts: number;
  /**
   * May be blank when there is a file.
   */
  text: string;
  file?: { name: string; kind: MediaKind; size?: number };
  /** Why it is suggested. */
  why?: string;
}

/** Nothing for what has nothing to keep, and for the goals' own messages. */
export function toGoalCandidate(
  eventId: string,
  sender: string,
  ts: number,
  given: Readonly<Record<string, unknown>>,
  why?: string,
): GoalCandidate | undefined {
  // Matrix event IDs start with "$"; a message still being sent has only a local ID, which a goal
  // couldn't refer to later. An empty ID fails here as well.
  if (!eventId.startsWith("$") || isGoalUpdateContent(given) || isGoalRootContent(given)) return undefined;
  const { body: text = "" } = readContent(given);
  const kind = mediaKindOf(given);
  // A file counts without any words, but a message of mere spaces doesn't.
  if (!kind && !text.trim()) return undefined;
  const { body: name, info } = readMediaContent(given);
  return {
    eventId,
    sender,
    ts,
    text,
    ...(kind && { file: { name, kind, size: info.size } }),
    ...(why && { why }),
  };
}

/** A row as it reads after its edits. */
export function rowToCandidate(row: TimelineEvent, why?: string): GoalCandidate | undefined {
  const { eventId, sender, timestamp, content, editedContent } = row;
  if (row.type !== "m.room.message" || row.decryptionError) return undefined;
  // An edit replaces the body alone; the message type, the relation and the file details stay
  // those of the original.
  const now = editedContent ? { ...content, body: editedContent.body } : content;
  return toGoalCandidate(eventId, sender, timestamp, now, why);
}

export function hasFileOrLink({ file, text }: GoalCandidate): boolean {
  return file !== undefined || /https?:\/\/\S/.test(text);
}

/** With the earlier versions. */
export function savedEventIdsOfGoal({ saved }: Pick<GoalRecord, "saved">): Set<string> {
  return new Set(saved.flatMap(({ eventId, earlier }) => [eventId, ...earlier]));
}

/**
 * Shorter titles would turn up by chance inside ordinary words. "App" is never looked for, while
 * "Demo" is, and also matches "demos".
 */
const TITLE_MIN_CHARS = 4;

/** Why a message outside the goal's thread may belong to the goal. */
export function goalMentionReason(
  content: Readonly<Record<string, unknown>>,
  { rootId, title }: Pick<GoalRecord, "rootId" | "title">,
): string | undefined {
  const { body = "", "m.relates_to": relation } = readContent(content);
  // Checked first, so a direct reply is called a reply even if it names the goal too.
  if (relation?.["m.in_reply_to"]?.event_id === rootId) return translate("goals.add.replyToGoal");
  const name = title.trim().toLowerCase();
  // Links may carry the ID percent-encoded, where "$abc" reads "%24abc".
  const names = [rootId, encodeURIComponent(rootId)].some((id) => body.includes(id));
  const mentions = names || (name.length >= TITLE_MIN_CHARS && body.toLowerCase().includes(name));
  return mentions ? translate("goals.add.mentionsGoal") : undefined;
}
