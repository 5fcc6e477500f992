import { deviceStorage } from "../../../app/storage/quietStorage.ts";
import { isRecord } from "../../../app/values/isRecord.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { useTopicListReadingStore, useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { parseListedTopic } from "../lists/topicList.ts";

/* The topics as this device knew them last, so that the next start can show them at once. */

const SAVE_DELAY_MS = 1000;

const topicsCacheKey = (userId: string): string => `wyndlark.topics.${userId}`;
const threadKey = (roomId: string, rootId: string): string => `${roomId}|${rootId}`;

/** The newest event of each thread that was read, also of those that turned out to be no topic. */
const topicLatestEventIds = new Map<string, string>();
let topicsCacheUserId: string | undefined;
let saveTimer: ReturnType<typeof setTimeout> | undefined;

/** Nothing when the thread was never read, or not all that is new in it. */
export function getTopicLatestEventId(roomId: string, rootId: string): string | undefined {
  return topicLatestEventIds.get(threadKey(roomId, rootId));
}

export function setTopicLatestEventId(roomId: string, rootId: string, eventId: string): void {
  if (getTopicLatestEventId(roomId, rootId) === eventId) return;
  topicLatestEventIds.set(threadKey(roomId, rootId), eventId);
  scheduleTopicCacheSave();
}

/** After the user has left. They may come back, and then its threads are read again. */
export function forgetTopicsOfRoom(roomId: string): void {
  for (const key of topicLatestEventIds.keys()) {
    if (key.startsWith(threadKey(roomId, ""))) topicLatestEventIds.delete(key);
  }
  useTopicsStore.getState().dropRoom(roomId);
}

/** Shows the topics that were kept for a user. From then on they are kept current. */
export function restoreTopicCache(userId: string | null | undefined): void {
  if (!userId || userId === topicsCacheUserId) return;
  topicsCacheUserId = userId;
  topicLatestEventIds.clear();
  const kept = deviceStorage.readJSON(topicsCacheKey(userId));
  const { topics, latest } = isRecord(kept) ? kept : {};
  for (const [key, eventId] of Object.entries(isRecord(latest) ? latest : {})) {
    if (typeof eventId === "string") topicLatestEventIds.set(key, eventId);
  }
  useTopicsStore.setState({
    byRoom: new Map(Object.entries(isRecord(topics) ? topics : {}).map(([roomId, room]) => [roomId, readRoom(room)])),
  });
}

function readRoom(room: unknown): Map<string, TopicRecord> {
  const records = Object.values(isRecord(room) ? room : {}).flatMap((entry) => parseListedTopic(entry) ?? []);
  return new Map(records.map((topic) => [topic.rootId, topic]));
}

useTopicsStore.subscribe(scheduleTopicCacheSave);

function scheduleTopicCacheSave(): void {
  clearTimeout(saveTimer);
  if (topicsCacheUserId) saveTimer = setTimeout(saveTopicCache, SAVE_DELAY_MS);
}

function saveTopicCache(): void {
  if (!topicsCacheUserId) return;
  const rooms = [...useTopicsStore.getState().byRoom].filter(([, topics]) => topics.size > 0);
  deviceStorage.writeJSON(topicsCacheKey(topicsCacheUserId), {
    topics: Object.fromEntries(rooms.map(([roomId, topics]) => [roomId, Object.fromEntries(topics)])),
    latest: Object.fromEntries(topicLatestEventIds),
  });
}

/** When a user signs out. */
export function forgetKeptTopics(userId: string | null | undefined): void {
  if (!userId) return;
  deviceStorage.remove(topicsCacheKey(userId));
  if (userId !== topicsCacheUserId) return;
  topicsCacheUserId = undefined;
  clearTimeout(saveTimer);
  topicLatestEventIds.clear();
  useTopicsStore.setState({ byRoom: new Map() });
  useTopicListReadingStore.setState({ byRoom: new Map() });
}
