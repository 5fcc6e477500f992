/*
 * Lets components read a room's state events and render again when these change. One hook
 * subscribes to a single event; the others build on it to give a text field, the user's rights, or
 * both together for the room's name, topic and photo.
 */
import { EventType, type MatrixEvent, type Room, RoomStateEvent } from "matrix-js-sdk";
import { useCallback, useState, useSyncExternalStore } from "react";
import { readRoomRights, type RoomRights } from "./roomRights.ts";

function useStateEvent(room: Room, type: string, stateKey = ""): MatrixEvent | null {
  // Stays the same function for a given room; a new one on each render would make React
  // unsubscribe and subscribe again every time.
  const subscribe = useCallback(
    (changed: () => void) => {
      room.on(RoomStateEvent.Update, changed);
      return () => room.off(RoomStateEvent.Update, changed);
    },
    [room],
  );
  // The snapshot is the event object itself, so an update to some other state compares equal and
  // causes no render. Building a new object here would look like a change each time.
  return useSyncExternalStore(subscribe, () => room.currentState.getStateEvents(type, stateKey));
}

interface StateText {
  /** Empty when the room has none. */
  text: string;
  /** Shows what was just sent until the room's state changes. */
  showSaved(text: string): void;
}

/** One text field of the room's state. */
export function useStateText(room: Room, type: string, field: string): StateText {
  const event = useStateEvent(room, type);
  const [saved, setSaved] = useState<{ text: string; over: MatrixEvent | null }>();
  // A saved text counts only while the event it was stored over is still the current one. Saved
  // over event A it is shown at once; when event B replaces A, B's content wins. Before anything
  // is saved the left side is undefined, which differs from the null of a missing event.
  const value: unknown = saved?.over === event ? saved.text : event?.getContent()[field];
  return { text: typeof value === "string" ? value : "", showSaved: (text) => setSaved({ text, over: event }) };
}

export function useRoomRights(room: Room): RoomRights {
  const powerLevels = useStateEvent(room, EventType.RoomPowerLevels);
  const membership = useStateEvent(room, EventType.RoomMember, room.myUserId);
  // Only a joined user has a level to pass on. For anybody else it is undefined, for which
  // readRoomRights refuses everything.
  const joined = membership?.getContent().membership === "join";
  return readRoomRights(powerLevels?.getContent(), joined ? room.getMember(room.myUserId)?.powerLevel : undefined);
}

export type RoomDetails = Record<"name" | "topic" | "photo", StateText & { mayChange: boolean }>;

/** A direct chat has no description, and notes to self have nothing to edit. */
export function useRoomDetails(room: Room, kind: "group" | "direct" | "self"): RoomDetails {
  const { mayChange } = useRoomRights(room);
  const name = useStateText(room, EventType.RoomName, "name");
  const topic = useStateText(room, EventType.RoomTopic, "topic");
  const photo = useStateText(room, EventType.RoomAvatar, "url");
  return {
    name: { ...name, mayChange: kind !== "self" && mayChange(EventType.RoomName) },
    topic: { ...topic, mayChange: kind === "group" && mayChange(EventType.RoomTopic) },
    photo: { ...photo, mayChange: kind !== "self" && mayChange(EventType.RoomAvatar) },
  };
}
