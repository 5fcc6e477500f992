/*
 * Keeps the pinned event IDs of each room for the interface to read. They enter either from the
 * room's current state or from a caller that already has a list, and both ways end in
 * setPinnedEvents, which ignores a list that changes nothing.
 */
import { EventType } from "matrix-js-sdk";
import { create } from "zustand";
import { getClient } from "../../app/client/clientState.ts";
import { isRecord } from "../../app/values/isRecord.ts";

interface PinnedEventsState {
  /** Oldest pin first. */
  pinnedEventsByRoom: Readonly<Record<string, readonly string[]>>;
  /** Takes what the room's state says now. */
  initializePinnedEvents(roomId: string): void;
  setPinnedEvents(roomId: string, eventIds: readonly string[]): void;
  isPinned(roomId: string, eventId: string): boolean;
}

/**
 * One shared array, since a fresh one from the selector at each call would look like a change to
 * zustand and render again and again.
 */
const NO_PINS: readonly string[] = [];

/** Anyone with the right may write this state: only event IDs are taken, each once. */
export function readPinnedIds(content: unknown): string[] {
  if (!isRecord(content) || !Array.isArray(content.pinned)) return [];
  // From ["$a", 7, "x", "$b", "$a"] this makes ["$a", "$b"]: a Set keeps the place of the first
  // use.
  return [...new Set(content.pinned.filter((id): id is string => typeof id === "string" && id.startsWith("$")))];
}

export const usePinnedEventsStore = create<PinnedEventsState>()((set, get) => ({
  pinnedEventsByRoom: {},

  initializePinnedEvents(roomId) {
    const room = getClient()?.getRoom(roomId);
    // An unknown room leaves the stored pins alone, while a known room without the state event
    // gets an empty list.
    if (!room) return;
    const state = room.currentState.getStateEvents(EventType.RoomPinnedEvents, "");
    get().setPinnedEvents(roomId, readPinnedIds(state?.getContent()));
  },

  setPinnedEvents(roomId, eventIds) {
    const { pinnedEventsByRoom } = get();
    // Equal IDs in equal order keep the old array, so effects that depend on it don't run again.
    if ((pinnedEventsByRoom[roomId] ?? NO_PINS).join(" ") === eventIds.join(" ")) return;
    set({ pinnedEventsByRoom: { ...pinnedEventsByRoom, [roomId]: eventIds } });
  },

  isPinned: (roomId, eventId) => get().pinnedEventsByRoom[roomId]?.includes(eventId) ?? false,
}));

export function usePinnedEventIds(roomId: string): readonly string[] {
  return usePinnedEventsStore((state) => state.pinnedEventsByRoom[roomId] ?? NO_PINS);
}
