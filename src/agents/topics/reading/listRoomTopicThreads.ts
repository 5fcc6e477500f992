import type { MatrixClient, Room } from "matrix-js-sdk";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { TOPIC_CONTENT_KEY } from "../../../model/topics/topicContent.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { isInService } from "../../threads/isInService.ts";
import { listRoomThreads } from "../../threads/roomThreads.ts";
import type { WantedEvent } from "../../threads/Thread.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { getTopicLatestEventId, setTopicLatestEventId } from "./keptTopics.ts";
import { loadTopic } from "./loadTopic.ts";

/** Who takes back the end of a topic does so soon. Nobody goes through all that was ever done after each gap. */
const TAKEN_BACK_MS = 24 * 60 * 60 * 1000;

/** Reads those threads of a room that have changed since they were read last. Answers whether all could be listed. */
export async function listRoomTopicThreads(client: MatrixClient, room: Room): Promise<boolean> {
  const { roomId } = room;
  const { threads, isWhole, error, afterGap } = await listRoomThreads(client, room);
  if (!isInService(client)) return false;
  if (error) console.warn("[topics] Couldn't list the room's threads", error);

  const known = recordsOf(useTopicsStore.getState().byRoom, roomId);
  const topics = new Map<string, WantedEvent>();
  // Any thread can become a topic, by a reply that gives it a title.
  const others = new Map<string, WantedEvent>();
  for (const [rootId, { thread, latestId, isRecent }] of threads) {
    // Deleting takes nothing away from the end of a thread: it can look as it did when it was read.
    if (thread.isGone) {
      setTopicLatestEventId(roomId, rootId, latestId);
      useTopicsStore.getState().set(roomId, rootId, null);
    } else if (getTopicLatestEventId(roomId, rootId) === latestId) {
      if (afterGap && mayBeUnderWay(known.get(rootId))) topics.set(rootId, latestId);
    } else if (thread.root?.content[TOPIC_CONTENT_KEY]) {
      topics.set(rootId, latestId);
    } else if (isRecent || known.has(rootId)) {
      others.set(rootId, latestId);
    }
  }
  if (isWhole) {
    for (const rootId of known.keys()) {
      if (threads.has(rootId)) continue;
      // A topic without replies is in no list of threads.
      const hadReplies = getTopicLatestEventId(roomId, rootId) !== rootId;
      if (hadReplies || afterGap) others.set(rootId, hadReplies ? "newest" : rootId);
    }
  }
  await workThrough([...topics, ...others], ([rootId, wanted]) => loadTopic(client, room, rootId, wanted));
  return !error && isInService(client);
}

const mayBeUnderWay = (topic: TopicRecord | undefined): boolean =>
  topic !== undefined && (topic.status !== "done" || Date.now() - topic.at < TAKEN_BACK_MS);
