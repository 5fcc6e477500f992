import { cutText } from "../../../app/values/cutText.ts";
import { isDate } from "../../../app/values/isDate.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import { withoutEmptyFields } from "../../../app/values/withoutEmptyFields.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { isTopicOwnerId, isTopicStatus } from "../../../model/topics/topicContent.ts";
import type { TopicUpdate } from "../../../model/topics/topicUpdate.ts";

/*
 * Each member keeps a list of the topics that they changed last, as an event of the room. Whoever can't read the threads
 * themselves, or hasn't yet, has the topics from there.
 */

/** The room's state: where each member's newest list is. */
export const TOPIC_INDEX_EVENT_TYPE = "com.wyndlark.topic_index";
export const TOPIC_LIST_EVENT_TYPE = "com.wyndlark.topic_list";

const TOPIC_LIST_VERSION = 1;
const TOPIC_LIST_MAX_TOPICS = 500;
/** An event holds 64 KiB, and encryption takes a third of them. */
const TOPIC_LIST_MAX_BYTES = 45_000;
const TOPIC_LIST_TITLE_MAX_CHARS = 120;
const TOPIC_LIST_NOTE_MAX_CHARS = 200;
const EVENT_ID_MAX_CHARS = 255;

interface TopicIndexContent {
  list: string | null;
}

interface TopicListContent {
  version: number;
  topics: readonly TopicRecord[];
}

declare module "matrix-js-sdk/lib/@types/event.js" {
  interface StateEvents {
    [TOPIC_INDEX_EVENT_TYPE]: TopicIndexContent;
  }
  interface TimelineEvents {
    [TOPIC_LIST_EVENT_TYPE]: TopicListContent & { "m.relates_to": { rel_type: "m.replace"; event_id: string } };
  }
}

const isEventId = (value: unknown): value is string =>
  typeof value === "string" && value.startsWith("$") && value.length <= EVENT_ID_MAX_CHARS;

export function buildTopicIndexContent(listEventId: string | null): TopicIndexContent {
  return { list: listEventId };
}

export function readTopicListEventId(content: unknown): string | null {
  return isRecord(content) && isEventId(content.list) ? content.list : null;
}

/** One entry of a list, which any member may have written. */
export function parseListedTopic(entry: unknown): TopicRecord | null {
  if (!isRecord(entry)) return null;
  const { rootId, status, by, at } = entry;
  const title = cutLine(entry.title, TOPIC_LIST_TITLE_MAX_CHARS);
  if (!isEventId(rootId) || !title || !isTopicStatus(status) || !isTopicOwnerId(by) || !isDate(at)) return null;
  return withoutEmptyFields({
    rootId,
    title,
    status,
    by,
    at,
    needs: personIn(entry.needs),
    on: personIn(entry.on),
    owner: personIn(entry.owner),
    note: cutLine(entry.note, TOPIC_LIST_NOTE_MAX_CHARS),
  });
}

export function parseTopicListContent(content: unknown): TopicRecord[] {
  if (!isRecord(content) || content.version !== TOPIC_LIST_VERSION || !Array.isArray(content.topics)) return [];
  return content.topics.flatMap((entry) => parseListedTopic(entry) ?? []).slice(0, TOPIC_LIST_MAX_TOPICS);
}

export function normaliseTopicForList({ rootId, title, status, by, at, ...more }: TopicRecord): TopicRecord {
  return withoutEmptyFields({
    rootId,
    title: cutText(title, TOPIC_LIST_TITLE_MAX_CHARS),
    status,
    by,
    at,
    needs: more.needs || undefined,
    on: more.on || undefined,
    owner: more.owner || undefined,
    note: (more.note && cutText(more.note, TOPIC_LIST_NOTE_MAX_CHARS)) || undefined,
  });
}

/** Each topic once, as it was changed last; the last changed first. */
export function mergeTopicLists(...lists: readonly (readonly TopicRecord[])[]): TopicRecord[] {
  const merged = new Map<string, TopicRecord>();
  for (const topic of lists.flat()) {
    const known = merged.get(topic.rootId);
    if (!known || topic.at > known.at || (topic.at === known.at && topic.by > known.by)) {
      merged.set(topic.rootId, topic);
    }
  }
  return [...merged.values()].toSorted((one, other) => other.at - one.at);
}

/** The oldest go when there are too many for one event. */
export function buildTopicListContent(
  earlier: readonly TopicRecord[],
  ...entries: readonly TopicRecord[]
): TopicListContent {
  const topics: TopicRecord[] = [];
  let bytes = byteLength({ version: TOPIC_LIST_VERSION, topics });
  for (const topic of mergeTopicLists(earlier, entries).slice(0, TOPIC_LIST_MAX_TOPICS)) {
    // With the comma that follows.
    bytes += byteLength(topic) + 1;
    if (bytes > TOPIC_LIST_MAX_BYTES) break;
    topics.push(topic);
  }
  return { version: TOPIC_LIST_VERSION, topics };
}

/** A topic after the user's change, for their list; nothing while it has no title. The owner is that of a topic that is new. */
export function applyTopicChange(
  topic: TopicRecord | undefined,
  rootId: string,
  change: TopicUpdate,
  by: string,
  at: number,
  owner = by,
): TopicRecord | null {
  const title = change.title?.trim() || topic?.title;
  if (!title) return null;
  const { status } = change;
  return normaliseTopicForList({
    ...(topic ?? { status: "open", owner }),
    rootId,
    title,
    by,
    at,
    ...(status && {
      status,
      needs: status === "needs" ? change.needs?.trim() : undefined,
      on: status === "working" ? by : undefined,
      note: change.note?.trim(),
    }),
    ...(change.owner?.trim() && { owner: change.owner.trim() }),
  });
}

const personIn = (value: unknown) => (isTopicOwnerId(value) ? value : undefined);

const byteLength = (value: object): number => new TextEncoder().encode(JSON.stringify(value)).length;

function cutLine(value: unknown, maxChars: number): string | undefined {
  return (typeof value === "string" && cutText(value.trim(), maxChars)) || undefined;
}
