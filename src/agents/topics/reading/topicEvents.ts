/*
 * Sorts out what an event means for a topic, and whether the store already covers it. The first
 * functions look only at an event's content, to find the thread root it concerns and whether it
 * asks something of the user. The last two compare with what is kept: the topic's record in the
 * store and the latest event ID noted for it. Watchers use both halves to skip needless loads.
 */
import type { MatrixEvent } from "matrix-js-sdk";
import { isRecord } from "../../../app/values/isRecord.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import { TOPIC_CONTENT_KEY, TOPIC_UPDATE_CONTENT_KEY } from "../../../model/topics/topicContent.ts";
import { parseTopicUpdate } from "../../../model/topics/topicUpdate.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { firstContentOf } from "../../threads/threadEvent.ts";
import { getTopicLatestEventId } from "./keptTopics.ts";

/** The topic that an event starts or changes. */
export function getTopicRootId(event: MatrixEvent): string | undefined {
  const content = firstContentOf(event);
  // A topic's start is itself the root, so this is checked first. An update points to its root
  // through its thread relation.
  if (content[TOPIC_CONTENT_KEY]) return event.getId();
  return content[TOPIC_UPDATE_CONTENT_KEY] ? threadRootOf(event) : undefined;
}

export function readTopicUpdateTarget(
  event: MatrixEvent,
  me: string,
): { rootId: string; needsMe: boolean } | undefined {
  const update = firstContentOf(event)[TOPIC_UPDATE_CONTENT_KEY];
  const rootId = isRecord(update) ? threadRootOf(event) : undefined;
  if (!isRecord(update) || !rootId) return undefined;
  return { rootId, needsMe: typeof update.needs === "string" && update.needs.trim() === me };
}

/** Whether an edit makes a topic of the thread that it stands in, or has it wait for the user. */
export function bringsTopic(edit: MatrixEvent | undefined, me: string): boolean {
  const content: unknown = edit?.getOriginalContent()["m.new_content"];
  // Without an edit, or without new content in it, update is null and both tests below are false.
  const update = isRecord(content) ? parseTopicUpdate(content) : null;
  return update?.title !== undefined || update?.needs === me;
}

/** Whether the topic was read after this event. */
export function isTopicUpToDate(roomId: string, rootId: string, event: MatrixEvent): boolean {
  const topic = recordsOf(useTopicsStore.getState().byRoom, roomId).get(rootId);
  // A record alone isn't enough, as it may stem from a member's list and not from the thread.
  // Equal times count as read: with topic.at 2000, an event at 2000 is covered and one at 2001 is
  // not.
  return topic !== undefined && isTopicRead(roomId, rootId) && event.getTs() <= topic.at;
}

export function isTopicRead(roomId: string, rootId: string): boolean {
  return getTopicLatestEventId(roomId, rootId) !== undefined;
}
