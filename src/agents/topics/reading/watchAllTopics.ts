import {
  ClientEvent,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { redactionTargetId } from "../../../app/client/events/fetchedEvents.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { threadRootOf } from "../../../model/threads/threadReplies.ts";
import type { TopicRecord } from "../../../model/topics/foldTopic.ts";
import { listTopicsNeeding, needsUser, useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { followThreads } from "../../threads/followThreads.ts";
import { forgetRoomThreads } from "../../threads/roomThreads.ts";
import { dropThreadCopies } from "../../threads/threadCopies.ts";
import { threadFinder } from "../../threads/threadFinder.ts";
import { workThrough } from "../../threads/workThrough.ts";
import { followWaiting } from "../../waiting/followWaiting.ts";
import { forgetTopicsOfRoom, setTopicLatestEventId } from "./keptTopics.ts";
import { listRoomTopicThreads } from "./listRoomTopicThreads.ts";
import { loadTopic } from "./loadTopic.ts";
import { bringsTopic, isTopicUpToDate, readTopicUpdateTarget } from "./topicEvents.ts";

const ROOMS_IN_ONE_GO = 50;

const findTopic = (roomId: string, rootId: string): TopicRecord | undefined =>
  recordsOf(useTopicsStore.getState().byRoom, roomId).get(rootId);
const isKnownTopic = (roomId: string, rootId: string): boolean => findTopic(roomId, rootId) !== undefined;

/** Keeps the known topics of all rooms current, and finds those that have come to need the user. */
export function watchAllTopics(client: MatrixClient): () => void {
  const me = client.getSafeUserId();
  /** By the ID of a room that the client doesn't know yet. */
  const waitingRoots = new Map<string, Set<string>>();
  /** Threads that have come to need the user. Without a title they aren't topics yet. */
  const needingRoots = new Set<string>();
  /** Of these the device knows for sure whether they wait. */
  const lookedUp = new Set<string>();
  const notificationCopies = new WeakSet<MatrixEvent>();
  const findThread = threadFinder(client);
  let stopped = false;

  async function consider(event: MatrixEvent): Promise<void> {
    const roomId = event.getRoomId();
    const target = readTopicUpdateTarget(event, me);
    if (!roomId || !target || isTopicUpToDate(roomId, target.rootId, event)) return;
    if (target.needsMe) needingRoots.add(target.rootId);
    else if (!needingRoots.has(target.rootId) && !isKnownTopic(roomId, target.rootId)) return;
    const room = client.getRoom(roomId);
    if (!room) waitingRoots.set(roomId, new Set(waitingRoots.get(roomId)).add(target.rootId));
    else if (room.getMyMembership() === KnownMembership.Join) {
      await loadTopic(client, room, target.rootId, event.getId());
    }
  }

  /** In pieces: an account can have a thousand rooms. */
  async function considerAll(): Promise<void> {
    for (const [index, room] of client.getRooms().entries()) {
      if (index % ROOMS_IN_ONE_GO === ROOMS_IN_ONE_GO - 1) await pause(0);
      if (stopped) return;
      for (const event of room.getLiveTimeline().getEvents()) {
        const deletedId = redactionTargetId(event);
        if (deletedId) onDeleted(room, deletedId);
        else void consider(event);
        // The page may have ended before it could follow an edit.
        const edit = event.replacingEvent();
        const rootId = edit && threadRootOf(event);
        if (rootId && !isKnownTopic(room.roomId, rootId)) onChange(room, rootId, edit);
      }
    }
  }

  async function lookUp(rootId: string, roomId: string): Promise<void> {
    const room = client.getRoom(roomId);
    // Where the user isn't any more, nothing waits.
    if (!room || (await loadTopic(client, room, rootId, rootId)) === "done") lookedUp.add(rootId);
  }

  /** Nobody is notified of what they have asked of themselves on another device, nor of a topic's title or end. */
  function onGaps(roomIds: ReadonlySet<string>): void {
    const rooms = [...roomIds].flatMap((roomId) => {
      const hasTopics = recordsOf(useTopicsStore.getState().byRoom, roomId).size > 0;
      return (hasTopics && client.getRoom(roomId)) || [];
    });
    void workThrough(rooms, (room) => listRoomTopicThreads(client, room));
  }

  /** Of a topic, or of a thread that becomes one. */
  function onChange(room: Room, rootId: string, edit?: MatrixEvent): void {
    if (isKnownTopic(room.roomId, rootId) || bringsTopic(edit, me)) void loadTopic(client, room, rootId, rootId);
  }
  async function onFarEdit(room: Room, eventId: string, edit?: MatrixEvent): Promise<void> {
    const { roomId } = room;
    const hasTopics = recordsOf(useTopicsStore.getState().byRoom, roomId).size > 0;
    if (isKnownTopic(roomId, eventId) || (!hasTopics && !bringsTopic(edit, me))) return;
    const rootId = await findThread(roomId, eventId);
    if (!stopped && rootId) onChange(room, rootId, edit);
  }

  const onDecrypted = (event: MatrixEvent) => notificationCopies.has(event) && void consider(event);
  function onRoom(room: Room): void {
    for (const rootId of waitingRoots.get(room.roomId) ?? []) void loadTopic(client, room, rootId);
    waitingRoots.delete(room.roomId);
  }
  function onMembership({ roomId }: Room, membership: string): void {
    if (membership === KnownMembership.Join) return;
    forgetRoomThreads(client, roomId);
    forgetTopicsOfRoom(roomId);
    void dropThreadCopies(me, roomId);
  }

  const waiting = followWaiting(client, {
    kind: "topics",
    store: useTopicsStore,
    list() {
      const topics = listTopicsNeeding(useTopicsStore.getState().byRoom, me);
      return Object.fromEntries(topics.map(({ roomId, topic }) => [topic.rootId, roomId]));
    },
    isOver: (rootId, roomId) => lookedUp.has(rootId) && !needsUser(findTopic(roomId, rootId), me),
    lookUp,
    take(event) {
      notificationCopies.add(event);
      return consider(event);
    },
  });
  const stopFollowing = followThreads(client, {
    onEvent: (_room, event) => void consider(event),
    onChange,
    onFarEdit: (room, eventId, edit) => void onFarEdit(room, eventId, edit),
    onDeleted,
    onGaps,
  });
  client.on(MatrixEventEvent.Decrypted, onDecrypted);
  client.on(ClientEvent.Room, onRoom);
  client.on(RoomEvent.MyMembership, onMembership);
  void considerAll();
  return () => {
    stopped = true;
    waiting.stop();
    stopFollowing();
    client.off(MatrixEventEvent.Decrypted, onDecrypted);
    client.off(ClientEvent.Room, onRoom);
    client.off(RoomEvent.MyMembership, onMembership);
  };
}

function onDeleted({ roomId }: Room, eventId: string): void {
  if (!isKnownTopic(roomId, eventId)) return;
  // Marks it as read, so that no member's list brings it back.
  setTopicLatestEventId(roomId, eventId, eventId);
  useTopicsStore.getState().set(roomId, eventId, null);
}
