import type { MatrixClient, MatrixEvent, Room } from "matrix-js-sdk";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { isSameTopic, type TopicRecord } from "../../../model/topics/foldTopic.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { isInService } from "../../threads/isInService.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { loadTopic } from "../reading/loadTopic.ts";
import { isTopicRead } from "../reading/topicEvents.ts";
import { fetchTopicList, readTopicList } from "./fetchTopicList.ts";
import { mergeTopicLists, readTopicListEventId, TOPIC_INDEX_EVENT_TYPE } from "./topicList.ts";

/**
 * Of whom a list was read in this page, and in which room. Once is enough: later changes are told by the threads, and a
 * list of invented topics costs a request for each.
 */
const readMembers = new WeakMap<MatrixClient, Set<string>>();

function readMembersOf(client: MatrixClient): Set<string> {
  const read = readMembers.get(client) ?? new Set();
  readMembers.set(client, read);
  return read;
}

const memberKey = (roomId: string, userId: string | undefined): string => `${roomId} ${userId}`;

/**
 * Shows a room's topics as its members have listed them, at once, and then reads the threads of those that were news.
 * Answers whether every list could be read.
 */
export async function readMembersTopicLists(client: MatrixClient, room: Room): Promise<boolean> {
  const { roomId } = room;
  const read = readMembersOf(client);
  const unread = room.currentState.getStateEvents(TOPIC_INDEX_EVENT_TYPE).flatMap((index) => {
    const key = memberKey(roomId, index.getStateKey());
    const listId = read.has(key) ? null : readTopicListEventId(index.getContent());
    return listId ? { key, listId } : [];
  });
  const lists = await workThrough(unread, async ({ key, listId }) => {
    const list = await fetchTopicList(client, roomId, listId);
    if (list) read.add(key);
    return list;
  });
  if (!isInService(client)) return false;

  await takeListedTopics(client, room, mergeTopicLists(...lists.filter((list) => list !== null)));
  return !lists.includes(null) && isInService(client);
}

/** A member has written a list. It may be the first of theirs that this device has the key to. */
export async function takeNewTopicList(client: MatrixClient, room: Room, event: MatrixEvent): Promise<void> {
  const read = readMembersOf(client);
  const key = memberKey(room.roomId, event.getSender());
  const listed = read.has(key) ? null : readTopicList(event);
  if (!listed) return;
  read.add(key);
  await takeListedTopics(client, room, listed);
}

/** Shows what is news in a list at once. The threads themselves have the last word. */
async function takeListedTopics(client: MatrixClient, room: Room, listed: readonly TopicRecord[]): Promise<void> {
  const { roomId } = room;
  const news = listed.filter((topic) => isNews(roomId, topic));
  for (const topic of news) useTopicsStore.getState().set(roomId, topic.rootId, topic);
  await workThrough(news, (topic) => loadTopic(client, room, topic.rootId, topic.rootId));
}

function isNews(roomId: string, listed: TopicRecord): boolean {
  const known = recordsOf(useTopicsStore.getState().byRoom, roomId).get(listed.rootId);
  // A thread that was read and gave no topic is none, whatever a list says.
  if (!known) return !isTopicRead(roomId, listed.rootId);
  return listed.at > known.at && !isSameTopic(listed, known);
}
