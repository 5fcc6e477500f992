import { ClientEvent, KnownMembership, RoomEvent } from "matrix-js-sdk";
import { useEffect, useMemo, useReducer } from "react";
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
  const isJoined = useIsJoined();
  return useMemo(() => {
    const waiting = userId ? listTopicsNeeding(byRoom, userId).filter(({ roomId }) => isJoined(roomId)) : [];
    return waiting.toSorted((one, other) => newestFirst(one.topic, other.topic));
  }, [userId, byRoom, isJoined]);
}

const membershipReader = () => (roomId: string) =>
  getClient()?.getRoom(roomId)?.getMyMembership() === KnownMembership.Join;

/** Another function whenever the user's chats have changed: no store holds who is where. */
function useIsJoined(): (roomId: string) => boolean {
  // Before that the rooms come one by one, and each would draw the chat list again.
  const hasRooms = useSessionStore((state) => state.cryptoReady);
  const [isJoined, readAgain] = useReducer(membershipReader, undefined, membershipReader);
  useEffect(() => {
    const client = hasRooms ? getClient() : undefined;
    if (!client) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const soon = () => {
      clearTimeout(timer);
      timer = setTimeout(readAgain);
    };
    client.on(ClientEvent.Room, soon).on(RoomEvent.MyMembership, soon);
    soon();
    return () => {
      clearTimeout(timer);
      client.off(ClientEvent.Room, soon).off(RoomEvent.MyMembership, soon);
    };
  }, [hasRooms]);
  return isJoined;
}
