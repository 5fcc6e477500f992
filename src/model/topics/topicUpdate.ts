import { isRecord } from "../../app/values/isRecord.ts";
import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";
import {
  clampTopicText,
  isTopicOwnerId,
  isTopicStatus,
  TOPIC_NOTE_MAX_CHARS,
  TOPIC_STATUS_LABELS,
  TOPIC_TITLE_MAX_CHARS,
  TOPIC_UPDATE_CONTENT_KEY,
  type TopicStatus,
} from "./topicContent.ts";

/** What one message changes about its topic. */
export interface TopicUpdate {
  title?: string;
  status?: TopicStatus;
  /** Whom the topic waits for; always there with the status "needs", and only then. */
  needs?: string;
  owner?: string;
  /** Explains the status. */
  note?: string;
}

/** What of an update can be used. Anyone in the room may send one: each field that makes no sense is passed over. */
export function parseTopicUpdate(content: Readonly<Record<string, unknown>>): TopicUpdate | null {
  const update = content[TOPIC_UPDATE_CONTENT_KEY];
  if (!isRecord(update)) return null;
  const title = clampTopicText(update.title, TOPIC_TITLE_MAX_CHARS);
  const needs = typeof update.needs === "string" ? update.needs.trim() : "";
  const status = isTopicStatus(update.status) && (update.status !== "needs" || needs) ? update.status : undefined;
  const owner = isTopicOwnerId(update.owner) ? update.owner : undefined;
  if (!title && !status && !owner) return null;
  return withoutEmptyFields({
    title,
    status,
    needs: status === "needs" ? needs : undefined,
    owner,
    note: status && clampTopicText(update.note, TOPIC_NOTE_MAX_CHARS),
  });
}

/** The message that changes a topic. The names are those of the people it speaks of. */
export function buildTopicUpdate(
  change: TopicUpdate,
  names: { needs?: string; owner?: string } = {},
): Record<string, unknown> {
  const title = clampTopicText(change.title, TOPIC_TITLE_MAX_CHARS);
  const note = clampTopicText(change.note, TOPIC_NOTE_MAX_CHARS);
  const { status } = change;
  const needs = status === "needs" ? change.needs?.trim() : undefined;
  if (status === "needs" && !needs) throw new Error("Needs you names who it needs.");
  const owner = change.owner?.trim() || undefined;
  if (!title && !status && !owner) throw new Error("Nothing to change.");

  const parts = [
    title && `Titled "${title}"`,
    status && setText(status, names.needs || needs),
    owner && `Owner ${names.owner || owner}`,
    note,
  ];
  const mentioned = [...new Set([needs, owner].filter((userId) => userId !== undefined))];
  return {
    msgtype: "m.notice",
    body: parts.filter(Boolean).join(" · "),
    ...(mentioned.length > 0 && { "m.mentions": { user_ids: mentioned } }),
    [TOPIC_UPDATE_CONTENT_KEY]: withoutEmptyFields({ title, status, needs, owner, note }),
  };
}

function setText(status: TopicStatus, needsName: string | undefined): string {
  return status === "needs" ? `Set Needs ${needsName}` : `Set ${TOPIC_STATUS_LABELS[status]}`;
}
