import { deepCompare } from "matrix-js-sdk/lib/utils.js";
import { isRecord } from "../../app/values/isRecord.ts";
import { withoutEmptyFields } from "../../app/values/withoutEmptyFields.ts";
import { compareThreadEvents } from "../threads/compareThreadEvents.ts";
import { clampTopicText, TOPIC_CONTENT_KEY, TOPIC_TITLE_MAX_CHARS, type TopicStatus } from "./topicContent.ts";
import { parseTopicUpdate, type TopicUpdate } from "./topicUpdate.ts";

/** Where a topic stands. */
export interface TopicRecord {
  rootId: string;
  title: string;
  status: TopicStatus;
  /** Who made the last change, and when. */
  by: string;
  at: number;
  /** Whom it waits for, while its status is "needs". */
  needs?: string;
  /** Who works on it, while its status is "working". */
  on?: string;
  owner?: string;
  note?: string;
}

/** One event of the topic's thread. */
export interface TopicEventInput {
  content: Readonly<Record<string, unknown>>;
  sender: string;
  ts: number;
  id: string;
}

type TopicChange = Pick<TopicRecord, "by" | "at"> & Partial<TopicRecord>;

/** A new status also takes away what belonged to the old one. */
function toChange({ status, needs, note, title, owner }: TopicUpdate, { sender, ts }: TopicEventInput): TopicChange {
  return {
    by: sender,
    at: ts,
    ...(owner && { owner }),
    ...(status && { status, needs, on: status === "working" ? sender : undefined, note }),
    ...(title && { title }),
  };
}

/**
 * Makes the topic out of its thread: the same events give everyone the same topic, whatever order they came in.
 * Nothing when no message ever gave it a title.
 */
export function foldTopic(
  rootId: string,
  root: TopicEventInput | undefined,
  updates: readonly TopicEventInput[],
): TopicRecord | null {
  let topic = root && startTopic(rootId, root);
  let untitled: Partial<TopicRecord> = {};
  for (const event of updates.toSorted(compareThreadEvents)) {
    const update = parseTopicUpdate(event.content);
    if (!update) continue;
    const change = toChange(update, event);
    if (topic) {
      topic = { ...topic, ...change };
    } else if (update.title) {
      const owner = root ? root.sender : event.sender;
      topic = { rootId, status: "open", owner, ...untitled, ...change, title: update.title };
    } else {
      untitled = { ...untitled, ...change };
    }
  }
  return topic ? withoutEmptyFields(topic) : null;
}

/** Whether they say the same. Who writes a list of topics often puts down their own clock, a little late. */
export function isSameTopic(one: TopicRecord, other: TopicRecord): boolean {
  return deepCompare({ ...one, at: 0 }, { ...other, at: 0 });
}

/**
 * For a thread of which only some can be read: the topic as it was before the replies at hand, so that one which is
 * deleted leaves nothing behind. Where they don't explain what is known, it comes from elsewhere, and stays.
 */
export function topicBefore(
  topic: TopicRecord,
  root: TopicEventInput | undefined,
  replies: readonly TopicEventInput[],
): TopicRecord {
  const known = replies.filter(({ ts }) => ts <= topic.at);
  const { title, by, owner } = (root && startTopic(topic.rootId, root)) ?? topic;
  const at = known.reduce((first, { ts }) => Math.min(first, ts), topic.at) - 1;
  const before: TopicRecord = { rootId: topic.rootId, title, status: "open", by, at, owner };
  return isSameTopic(continueTopic(before, known), topic) ? before : topic;
}

/** The topic with the changes that came after what is known of it. */
export function continueTopic(topic: TopicRecord, updates: readonly TopicEventInput[]): TopicRecord {
  let continued = topic;
  for (const event of updates.toSorted(compareThreadEvents)) {
    const update = event.ts > topic.at ? parseTopicUpdate(event.content) : null;
    if (update) continued = { ...continued, ...toChange(update, event) };
  }
  return withoutEmptyFields(continued);
}

function startTopic(rootId: string, { content, sender, ts }: TopicEventInput): TopicRecord | undefined {
  const start = content[TOPIC_CONTENT_KEY];
  const title = isRecord(start) ? clampTopicText(start.title, TOPIC_TITLE_MAX_CHARS) : undefined;
  return title ? { rootId, title, status: "open", by: sender, at: ts, owner: sender } : undefined;
}
