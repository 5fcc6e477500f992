import {
  ClientEvent,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  type Room,
  RoomEvent,
  SyncState,
} from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../../app/client/clientState.ts";
import { useSessionStore } from "../../../app/session/sessionStore.ts";
import { isServerEventId } from "../../../model/messages/content/isServerEventId.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { followThreads } from "../../threads/followThreads.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { takeNewTopicList } from "../lists/readTopicLists.ts";
import { loadTopic } from "./loadTopic.ts";
import { readRoomTopics } from "./readRoomTopics.ts";
import { getTopicRootId, isTopicRead, isTopicUpToDate } from "./topicEvents.ts";

/** Keeps all topics of a room current while its chat is open. */
export function useRoomTopicWatch(roomId: string): void {
  // A client that is only "ready" has neither rooms nor keys.
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  useEffect(() => {
    const client = hasRooms ? getClient() : undefined;
    return client && watchRoomTopics(client, roomId);
  }, [hasRooms, roomId]);
}

function watchRoomTopics(client: MatrixClient, roomId: string): () => void {
  function readRoom(): void {
    const room = client.getRoom(roomId);
    // The server tells nothing to somebody who is only invited.
    if (room?.getMyMembership() === KnownMembership.Join) void readRoomTopics(client, room);
  }
  function onRoom(room: Room): void {
    if (room.roomId !== roomId) return;
    void workThrough(findUnreadTopics(room), ([rootId, eventId]) => loadTopic(client, room, rootId, eventId));
    readRoom();
  }
  function onEvent(room: Room, event: MatrixEvent): void {
    if (room.roomId !== roomId) return;
    void takeNewTopicList(client, room, event);
    const rootId = getTopicRootId(event);
    if (!rootId || !isServerEventId(rootId) || isTopicUpToDate(roomId, rootId, event)) return;
    void loadTopic(client, room, rootId, event.getId());
  }
  /** What couldn't be read without a connection. */
  function onSync(state: SyncState, previous: SyncState | null): void {
    if (state === SyncState.Syncing && previous !== SyncState.Syncing) readRoom();
  }

  const stopFollowing = followThreads(client, {
    onEvent,
    onGaps: (roomIds) => roomIds.has(roomId) && readRoom(),
  });
  client.on(ClientEvent.Room, onRoom);
  client.on(RoomEvent.MyMembership, onRoom);
  client.on(ClientEvent.Sync, onSync);
  const room = client.getRoom(roomId);
  if (room) onRoom(room);
  return () => {
    stopFollowing();
    client.off(ClientEvent.Room, onRoom);
    client.off(RoomEvent.MyMembership, onRoom);
    client.off(ClientEvent.Sync, onSync);
  };
}

/** From the messages at hand, each with one of them: a topic that nobody has replied to is in no list of threads. */
function findUnreadTopics(room: Room): Map<string, string> {
  const { roomId } = room;
  const known = recordsOf(useTopicsStore.getState().byRoom, roomId);
  const topics = new Map<string, string>();
  for (const event of room.getLiveTimeline().getEvents()) {
    const rootId = getTopicRootId(event);
    if (!rootId || !isServerEventId(rootId) || (known.has(rootId) && isTopicRead(roomId, rootId))) continue;
    topics.set(rootId, event.getId() ?? rootId);
  }
  return topics;
}
