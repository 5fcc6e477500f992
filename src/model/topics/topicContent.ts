import { clipText } from "../../app/values/cutText.ts";
import { isRecord } from "../../app/values/isRecord.ts";
import { keepDroppedKeys } from "../../app/values/keepDroppedKeys.ts";

type Content = Readonly<Record<string, unknown>>;

/** Marks the message that starts a topic, the root of its thread. */
export const TOPIC_CONTENT_KEY = "com.wyndlark.topic";
/** Marks a reply that changes the topic. */
export const TOPIC_UPDATE_CONTENT_KEY = "com.wyndlark.topic_update";

export const TOPIC_STATUSES = ["open", "working", "needs", "done"] as const;
export type TopicStatus = (typeof TOPIC_STATUSES)[number];

/** For texts that go into the room, which are English for everyone. */
export const TOPIC_STATUS_LABELS: Readonly<Record<TopicStatus, string>> = {
  open: "Open",
  working: "Working",
  needs: "Needs you",
  done: "Done",
};

export const TOPIC_TITLE_MAX_CHARS = 120;
export const TOPIC_NOTE_MAX_CHARS = 200;

/** On one line, and no longer than allowed; nothing for what is blank or no text at all. */
export function clampTopicText(value: unknown, maxChars: number): string | undefined {
  if (typeof value !== "string") return undefined;
  const text = value.replace(/\s+/g, " ").trim();
  if (!text) return undefined;
  return clipText(text, maxChars);
}

export function isTopicStatus(value: unknown): value is TopicStatus {
  return TOPIC_STATUSES.some((status) => status === value);
}

/** Whether a value has the form of a user ID. */
export function isTopicOwnerId(value: unknown): value is string {
  return typeof value === "string" && /^@[^:\s]+:\S+$/.test(value);
}

/** The message that starts a topic. */
export function buildTopicStart(title: string, text: string): Record<string, unknown> {
  const shownTitle = clampTopicText(title, TOPIC_TITLE_MAX_CHARS);
  if (!shownTitle) throw new Error("A topic needs a title.");
  const firstMessage = text.trim();
  return {
    msgtype: "m.text",
    body: firstMessage ? `${shownTitle}\n\n${firstMessage}` : shownTitle,
    [TOPIC_CONTENT_KEY]: { title: shownTitle },
  };
}

/**
 * The content of an edited message, with the topic marks that it was first sent with. Every reader of topics goes through
 * this: an edit of the text never turns a topic into a plain message.
 */
export function keepTopicKeys(content: Content, firstContent?: Content): Content {
  return keepDroppedKeys([TOPIC_CONTENT_KEY, TOPIC_UPDATE_CONTENT_KEY], content, firstContent);
}

/** Whether a message changes a topic without asking anything of the user. Such changes stay silent. */
export function isRoutineTopicUpdate(content: Content, me?: string): boolean {
  const update = content[TOPIC_UPDATE_CONTENT_KEY];
  if (!isRecord(update)) return false;
  if (!me) return true;
  const needsMe = update.status === "needs" && typeof update.needs === "string" && update.needs.trim() === me;
  return update.owner !== me && !needsMe;
}
