import {
  ClientEvent,
  type IEvent,
  KnownMembership,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  Method,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { redactionTargetId, toClearEvent } from "../../../app/client/events/fetchedEvents.ts";
import { waitForInitialSync } from "../../../app/client/waitForInitialSync.ts";
import { pause } from "../../../app/waiting/pause.ts";
import { recordsOf } from "../../../model/threads/recordsByRoom.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { followThreads } from "../../threads/followThreads.ts";
import { isInService } from "../../threads/isInService.ts";
import { forgetRoomThreads } from "../../threads/roomThreads.ts";
import { forgetTopicsOfRoom, setTopicLatestEventId } from "./keptTopics.ts";
import { loadTopic } from "./loadTopic.ts";
import { isTopicUpToDate, readTopicUpdateTarget } from "./topicEvents.ts";

const NOTIFICATIONS = 100;
const ROOMS_IN_ONE_GO = 50;

const isKnownTopic = (roomId: string, rootId: string): boolean =>
  recordsOf(useTopicsStore.getState().byRoom, roomId).has(rootId);

/** Keeps the known topics of all rooms current, and finds those that have come to need the user. */
export function watchAllTopics(client: MatrixClient): () => void {
  const me = client.getSafeUserId();
  /** By the ID of a room that the client doesn't know yet. */
  const waitingRoots = new Map<string, Set<string>>();
  const notificationCopies = new WeakSet<MatrixEvent>();
  let stopped = false;

  function consider(event: MatrixEvent): void {
    const roomId = event.getRoomId();
    const target = readTopicUpdateTarget(event, me);
    if (!roomId || !target || isTopicUpToDate(roomId, target.rootId, event)) return;
    if (!target.needsMe && !isKnownTopic(roomId, target.rootId)) return;
    const room = client.getRoom(roomId);
    if (!room) waitingRoots.set(roomId, new Set(waitingRoots.get(roomId)).add(target.rootId));
    else if (room.getMyMembership() === KnownMembership.Join) {
      void loadTopic(client, room, target.rootId, event.getId());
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
        else consider(event);
      }
    }
  }

  /** Messages that the sync has left out: whoever is needed was notified. */
  async function readNotifications(): Promise<void> {
    const { notifications } = await client.http.authedRequest<{ notifications?: NotificationOfServer[] }>(
      Method.Get,
      "/notifications",
      { limit: String(NOTIFICATIONS) },
    );
    for (const { room_id: roomId, event: raw } of notifications ?? []) {
      if (stopped || !isInService(client)) return;
      const event = await toClearEvent(client, roomId, raw);
      notificationCopies.add(event);
      consider(event);
    }
  }
  const lookIntoNotifications = () =>
    void readNotifications().catch((error: unknown) => {
      // The next gap asks again, and so does the next start.
      console.warn("[topics] Couldn't read the notifications", error);
    });

  const onDecrypted = (event: MatrixEvent) => notificationCopies.has(event) && consider(event);
  function onRoom(room: Room): void {
    for (const rootId of waitingRoots.get(room.roomId) ?? []) void loadTopic(client, room, rootId);
    waitingRoots.delete(room.roomId);
  }
  function onMembership({ roomId }: Room, membership: string): void {
    if (membership === KnownMembership.Join) return;
    forgetRoomThreads(client, roomId);
    forgetTopicsOfRoom(roomId);
  }

  const stopFollowing = followThreads(client, {
    onEvent: (_room, event) => consider(event),
    onChange: (room, rootId) => isKnownTopic(room.roomId, rootId) && void loadTopic(client, room, rootId, rootId),
    onDeleted,
    onGaps: lookIntoNotifications,
  });
  client.on(MatrixEventEvent.Decrypted, onDecrypted);
  client.on(ClientEvent.Room, onRoom);
  client.on(RoomEvent.MyMembership, onMembership);
  void considerAll();
  waitForInitialSync(client).then(lookIntoNotifications, () => undefined);
  return () => {
    stopped = true;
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

interface NotificationOfServer {
  room_id: string;
  event: Partial<IEvent>;
}
