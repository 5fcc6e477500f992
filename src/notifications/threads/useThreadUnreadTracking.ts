import {
  ClientEvent,
  EventType,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
} from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import { useRoomsStore } from "../../model/rooms/roomsStore.ts";
import { useThreadsStore } from "../../model/threads/threadsStore.ts";
import { countThreadUnread } from "../../model/threads/unread/countThreadUnread.ts";
import { ALL_CHATS_EVENT_TYPE } from "../../model/threads/unread/notifyLevel.ts";
import { THREAD_FOLLOWS_EVENT_TYPE } from "../../model/threads/unread/threadFollows.ts";
import { getThreadsRead, THREAD_READ_PREFIX, THREADS_READ } from "../../model/threads/unread/threadReadMarks.ts";
import { useThreadUnreadStore } from "../../model/threads/unread/threadUnreadStore.ts";
import { useTopicsStore } from "../../model/topics/topicsStore.ts";
import { startThreadsRead } from "../../rooms/readState/moveThreadMarks.ts";

const RECOUNT_MS = 150;
const DECIDING_RECORDS: readonly string[] = [EventType.PushRules, THREAD_FOLLOWS_EVENT_TYPE, ALL_CHATS_EVENT_TYPE];

const threadsReadStarted = new WeakSet<Room>();

/** Keeps a room's counts of unread replies current while its chat is shown. */
export function useThreadUnreadTracking(roomId: string | undefined): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = getClient();
    return clientReady && client && roomId ? track(client, roomId) : undefined;
  }, [clientReady, roomId]);
}

function track(client: MatrixClient, roomId: string): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Later events don't put a due recount off: a stream of them would do so for ever.
  const soon = () => {
    timer ??= setTimeout(() => {
      timer = undefined;
      recount(client, roomId);
    }, RECOUNT_MS);
  };
  const onRoom = (room: Room) => room.roomId === roomId && soon();
  const onEvent = (event: MatrixEvent) => event.getRoomId() === roomId && soon();
  const onMark = (event: MatrixEvent, room: Room) =>
    (event.getType() === THREADS_READ || event.getType().startsWith(THREAD_READ_PREFIX)) && onRoom(room);
  const onAccount = (event: MatrixEvent) => DECIDING_RECORDS.includes(event.getType()) && soon();

  client.on(ClientEvent.Room, onRoom);
  client.on(RoomEvent.Timeline, onEvent);
  client.on(MatrixEventEvent.Decrypted, onEvent);
  client.on(RoomEvent.AccountData, onMark);
  client.on(ClientEvent.AccountData, onAccount);
  const stopFollowing = [
    // Replies that were sent for count in the chat list first.
    useRoomsStore.subscribe((now, before) => now.rooms[roomId] !== before.rooms[roomId] && soon()),
    useThreadsStore.subscribe((now, before) => now.threads[roomId] !== before.threads[roomId] && soon()),
    useTopicsStore.subscribe((now, before) => now.byRoom.get(roomId) !== before.byRoom.get(roomId) && soon()),
  ];
  soon();
  return () => {
    clearTimeout(timer);
    for (const stop of stopFollowing) stop();
    client.off(ClientEvent.Room, onRoom);
    client.off(RoomEvent.Timeline, onEvent);
    client.off(MatrixEventEvent.Decrypted, onEvent);
    client.off(RoomEvent.AccountData, onMark);
    client.off(ClientEvent.AccountData, onAccount);
  };
}

function recount(client: MatrixClient, roomId: string): void {
  const room = client.getRoom(roomId);
  if (!room) return;
  if (!getThreadsRead(room).since && !threadsReadStarted.has(room)) {
    threadsReadStarted.add(room);
    // The next recount tries again.
    startThreadsRead(client, room).catch(() => threadsReadStarted.delete(room));
  }
  useThreadUnreadStore.getState().setCounts(roomId, countThreadUnread(client, room));
}
