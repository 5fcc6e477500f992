/*
 * Gives a timeline row its topic, from the store if it is there, and otherwise folded from the row
 * alone with an empty list of updates.
 */
import { useMemo } from "react";
import type { TimelineEvent } from "../../../model/messages/timelineEvent.ts";
import { foldTopic, type TopicRecord } from "../../../model/topics/foldTopic.ts";
import { TOPIC_CONTENT_KEY } from "../../../model/topics/topicContent.ts";
import { useTopic } from "../../../model/topics/useTopics.ts";
import { useLoadTopicOnDemand } from "../reading/useLoadTopicOnDemand.ts";

/** The topic whose thread a message begins. Until that is read, it is what the message itself says. */
export function useTopicOfRow(row: TimelineEvent): TopicRecord | undefined {
  const { roomId, eventId, content } = row;
  const isRoot = Boolean(content[TOPIC_CONTENT_KEY]);
  const known = useTopic(roomId, eventId);
  // Hooks can't stand under a condition, so this one runs for ordinary messages too and is told by
  // the flags what the row is.
  useLoadTopicOnDemand(roomId, eventId, isRoot, known !== undefined);
  const started = useMemo(() => {
    // As soon as the store has the topic, the provisional one is given up.
    if (!isRoot || known) return undefined;
    const { eventId: id, content, sender, timestamp: ts } = row;
    return foldTopic(id, { id, content, sender, ts }, []) ?? undefined;
  }, [isRoot, known, row]);
  return known ?? started;
}
