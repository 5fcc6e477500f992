import { create } from "zustand";
import { type RecordsByRoom, withoutRoom, withRecord } from "../threads/recordsByRoom.ts";
import type { TopicRecord } from "./foldTopic.ts";

interface TopicsState {
  /** By room ID, then by the ID of the topic's root. */
  byRoom: RecordsByRoom<TopicRecord>;
  /** Nothing in place of a topic removes it. */
  set(roomId: string, rootId: string, topic: TopicRecord | null): void;
  dropRoom(roomId: string): void;
}

/** The topics of all rooms, as far as this device knows them. A change that changes nothing tells nobody. */
export const useTopicsStore = create<TopicsState>()((set, get) => {
  const replace = (byRoom: TopicsState["byRoom"]) => {
    if (byRoom !== get().byRoom) set({ byRoom });
  };
  return {
    byRoom: new Map(),
    set: (roomId, rootId, topic) => replace(withRecord(get().byRoom, roomId, rootId, topic)),
    dropRoom: (roomId) => replace(withoutRoom(get().byRoom, roomId)),
  };
});

export interface TopicInRoom {
  roomId: string;
  topic: TopicRecord;
}

export const needsUser = (topic: TopicRecord | undefined, userId: string): boolean =>
  topic?.status === "needs" && topic.needs === userId;

export function listTopicsNeeding(byRoom: TopicsState["byRoom"], userId: string): TopicInRoom[] {
  return [...byRoom].flatMap(([roomId, topics]) =>
    [...topics.values()].filter((topic) => needsUser(topic, userId)).map((topic) => ({ roomId, topic })),
  );
}

/** While a room's topics are being gathered, and after that has failed in part. */
type TopicListReadState = "reading" | "unsure";

interface TopicListReadingState {
  /** By room ID; no entry once all could be read. */
  byRoom: ReadonlyMap<string, TopicListReadState>;
}

export const useTopicListReadingStore = create<TopicListReadingState>()(() => ({ byRoom: new Map() }));

export function setTopicListReadState(roomId: string, state: TopicListReadState | null): void {
  const { byRoom } = useTopicListReadingStore.getState();
  if (byRoom.get(roomId) === (state ?? undefined)) return;
  const changed = new Map(byRoom);
  if (state) changed.set(roomId, state);
  else changed.delete(roomId);
  useTopicListReadingStore.setState({ byRoom: changed });
}
