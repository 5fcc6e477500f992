import type { MatrixClient, MatrixEvent } from "matrix-js-sdk";
import { toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { isDate } from "../../../app/values/isDate.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { parseTopicListContent, TOPIC_LIST_EVENT_TYPE } from "./topicList.ts";

/** A member's list; null when it can't be read. */
export async function fetchTopicList(
  client: MatrixClient,
  roomId: string,
  listEventId: string,
): Promise<TopicRecord[] | null> {
  try {
    return readTopicList(await toClearEvent(client, roomId, await client.fetchRoomEvent(roomId, listEventId)));
  } catch {
    return null;
  }
}

/** Null for an event that is no list, or can't be decrypted. */
export function readTopicList(event: MatrixEvent): TopicRecord[] | null {
  if (event.isDecryptionFailure() || event.getType() !== TOPIC_LIST_EVENT_TYPE) return null;
  const writtenAt = event.getTs();
  if (!isDate(writtenAt)) return [];
  // A time ahead of the list's own would outrank all true changes.
  return parseTopicListContent(event.getOriginalContent()).map((topic) => ({
    ...topic,
    at: Math.min(topic.at, writtenAt),
  }));
}
