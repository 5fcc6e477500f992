import { EventType, type MatrixEvent, type Room } from "matrix-js-sdk";
import { isRecord } from "../../app/values/isRecord.ts";
import { readContent } from "../messages/content/readContent.ts";
import { foldTopic, type TopicEventInput, type TopicRecord } from "../topics/foldTopic.ts";
import { keepTopicKeys, TOPIC_UPDATE_CONTENT_KEY } from "../topics/topicContent.ts";
import { useTopicsStore } from "../topics/topicsStore.ts";
import { findDeletion, findThreadRoot, listFetchedReplies } from "./fetchedReplies.ts";
import { recordsOf } from "./recordsByRoom.ts";

/** The root of the thread in which a message stands. */
export function threadRootOfContent(content: Readonly<Record<string, unknown>>): string | undefined {
  const relation = content["m.relates_to"];
  if (!isRecord(relation) || relation.rel_type !== "m.thread") return undefined;
  return typeof relation.event_id === "string" ? relation.event_id : undefined;
}

/** Also for a reply that isn't decrypted: relations travel in the clear. */
export function threadRootOf(event: MatrixEvent): string | undefined {
  return threadRootOfContent(event.getWireContent());
}

/** The replies that the client holds, in no particular order. It goes on holding one whose deletion came with older history. */
export function threadReplies(room: Room, rootId: string): MatrixEvent[] {
  const { relations } = room.getUnfilteredTimelineSet();
  return [EventType.RoomMessage, EventType.RoomMessageEncrypted]
    .flatMap((type) => relations.getChildEventsForEvent(rootId, "m.thread", type)?.getRelations() ?? [])
    .filter((reply) => !reply.isRedacted());
}

/** The replies at hand that no live event brought: those from before a gap, and those that were sent for. */
export function listEarlierReplies(room: Room): MatrixEvent[] {
  const live = room.getLiveTimeline();
  const earlier = room
    .getUnfilteredTimelineSet()
    .getTimelines()
    .filter((timeline) => timeline !== live);
  const replies = earlier.flatMap((timeline) => timeline.getEvents()).filter(threadRootOf);
  return [...listFetchedReplies(room), ...replies];
}

/**
 * A change of a topic that is gone with its first message asks for nobody any more. What else was said in the thread stays
 * there to be read.
 */
export function isOfDeletedTopic(room: Room, event: MatrixEvent): boolean {
  const rootId = threadRootOf(event);
  if (!rootId || event.getOriginalContent()[TOPIC_UPDATE_CONTENT_KEY] === undefined) return false;
  return isRootDeleted(room, rootId);
}

function isRootDeleted(room: Room, rootId: string): boolean {
  const root = findThreadRoot(room, rootId);
  return root ? root.isRedacted() : findDeletion(room, rootId) !== undefined;
}

/** The topic that a thread is: as the app knows it, else by the events at hand. */
export function topicOfThread(room: Room, rootId: string, replies: readonly MatrixEvent[]): TopicRecord | null {
  const known = recordsOf(useTopicsStore.getState().byRoom, room.roomId).get(rootId);
  if (known) return known;
  // What was encrypted can be anything, also a text.
  const updates = replies.filter((reply) => reply.getOriginalContent()[TOPIC_UPDATE_CONTENT_KEY] !== undefined);
  const root = findThreadRoot(room, rootId);
  const topic = foldTopic(rootId, root && toTopicEvent(root), updates.map(toTopicEvent));
  return topic && isRootDeleted(room, rootId) ? null : topic;
}

function toTopicEvent(event: MatrixEvent): TopicEventInput {
  return {
    content: keepTopicKeys(readContent(event.getContent()), readContent(event.getOriginalContent())),
    sender: event.getSender() ?? "",
    ts: event.getTs(),
    id: event.getId() ?? "",
  };
}
