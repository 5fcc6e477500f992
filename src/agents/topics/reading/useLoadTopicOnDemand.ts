/*
 * Loads a topic's thread when a message on screen starts a topic that has no record, with one
 * request per room and event.
 */
import { useEffect } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import { loadTopic } from "./loadTopic.ts";

/**
 * Lives outside the components, so a message that is mounted again, or shown twice, doesn't repeat
 * the request.
 */
const topicsAskedOnDemand = new Set<string>();

/** For a message that starts a topic which isn't known yet. Each is asked for once. */
export function useLoadTopicOnDemand(roomId: string, eventId: string, isTopicRoot: boolean, hasRecord: boolean): void {
  const isMissing = isTopicRoot && !hasRecord && isServerEventId(eventId);
  useEffect(() => {
    const client = getClient();
    const room = client?.getRoom(roomId);
    const key = `${roomId}|${eventId}`;
    // The key is noted only after the client and room are found, so a run without them doesn't use
    // up the one request.
    if (!isMissing || !client || !room || topicsAskedOnDemand.has(key)) return;
    topicsAskedOnDemand.add(key);
    void loadTopic(client, room, eventId);
  }, [roomId, eventId, isMissing]);
}
