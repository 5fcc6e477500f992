import { ClientEvent, KnownMembership, type MatrixClient, RoomEvent } from "matrix-js-sdk";
import { useCallback, useMemo, useSyncExternalStore } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { recordsOf } from "../threads/recordsByRoom.ts";
import type { TopicRecord } from "./foldTopic.ts";
import { listTopicsNeeding, type TopicInRoom, useTopicsStore } from "./topicsStore.ts";

const newestFirst = (one: TopicRecord, other: TopicRecord): number => other.at - one.at;

/** A room's topics, the last changed first. */
export function useRoomTopics(roomId: string): readonly TopicRecord[] {
  const topics = useTopicsStore((state) => recordsOf(state.byRoom, roomId));
  return useMemo(() => [...topics.values()].toSorted(newestFirst), [topics]);
}

export function useTopic(roomId: string, rootId: string): TopicRecord | undefined {
  return useTopicsStore((state) => recordsOf(state.byRoom, roomId).get(rootId));
}

/** The topics that wait for the user, in all chats that they are in, the last changed first. */
export function useTopicsNeedingMe(userId: string | null | undefined): readonly TopicInRoom[] {
  const byRoom = useTopicsStore((state) => state.byRoom);
  const needing = useMemo(() => {
    const topics = userId ? listTopicsNeeding(byRoom, userId) : [];
    return topics.toSorted((one, other) => newestFirst(one.topic, other.topic));
  }, [userId, byRoom]);

  const client = useSessionStore((state) => state.clientReady) ? getClient() : undefined;
  const followChats = useCallback(
    (changed: () => void) => {
      client?.on(ClientEvent.Room, changed).on(RoomEvent.MyMembership, changed);
      return () => void client?.off(ClientEvent.Room, changed).off(RoomEvent.MyMembership, changed);
    },
    [client],
  );
  // As a text, which stays the same while a first sync brings a thousand other rooms.
  const left = useSyncExternalStore(followChats, () =>
    needing.flatMap(({ roomId }) => (isJoined(client, roomId) ? [] : roomId)).join(" "),
  );
  return useMemo(() => needing.filter(({ roomId }) => !left.split(" ").includes(roomId)), [needing, left]);
}

const isJoined = (client: MatrixClient | undefined, roomId: string): boolean =>
  client?.getRoom(roomId)?.getMyMembership() === KnownMembership.Join;
