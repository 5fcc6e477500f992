import { deepCompare } from "matrix-js-sdk/lib/utils.js";
import type { MatrixClient, Room } from "matrix-js-sdk";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { isInService } from "../../threads/isInService.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { loadTopic } from "../reading/loadTopic.ts";
import { isTopicRead } from "../reading/topicEvents.ts";
import { fetchTopicList } from "./fetchTopicList.ts";
import { mergeTopicLists, readTopicListEventId, TOPIC_INDEX_EVENT_TYPE } from "./topicList.ts";

/**
 * Shows a room's topics as its members have listed them, at once, and then reads the threads of those that were news.
 * Answers whether every list could be read.
 */
export async function readMembersTopicLists(client: MatrixClient, room: Room): Promise<boolean> {
  const { roomId } = room;
  const listIds = room.currentState
    .getStateEvents(TOPIC_INDEX_EVENT_TYPE)
    .flatMap((index) => readTopicListEventId(index.getContent()) ?? []);
  const lists = await workThrough(listIds, (listId) => fetchTopicList(client, roomId, listId));
  if (!isInService(client)) return false;

  await takeListedTopics(client, room, mergeTopicLists(...lists.filter((list) => list !== null)));
  return !lists.includes(null) && isInService(client);
}

/** Shows what is news in a list at once. The threads themselves have the last word. */
export async function takeListedTopics(
  client: MatrixClient,
  room: Room,
  listed: readonly TopicRecord[],
): Promise<void> {
  const { roomId } = room;
  const news = listed.filter((topic) => isNews(roomId, topic));
  for (const topic of news) useTopicsStore.getState().set(roomId, topic.rootId, topic);
  await workThrough(news, (topic) => loadTopic(client, room, topic.rootId, topic.rootId));
}

function isNews(roomId: string, listed: TopicRecord): boolean {
  const known = recordsOf(useTopicsStore.getState().byRoom, roomId).get(listed.rootId);
  // A thread that was read and gave no topic is none, whatever a list says.
  if (!known) return !isTopicRead(roomId, listed.rootId);
  // Writers often put down their own clock, a little late.
  return listed.at > known.at && !deepCompare({ ...listed, at: known.at }, known);
}
