import {
  ClientEvent,
  EventType,
  type MatrixClient,
  type MatrixEvent,
  MatrixEventEvent,
  type Room,
  RoomEvent,
  RoomStateEvent,
  SyncState,
} from "matrix-js-sdk";
import { onLineBack } from "../../../app/client/onLineBack.ts";
import { followTouches, touchAllRooms, touchDueRooms, touchRoom } from "../../../model/rooms/touchedRooms.ts";
import { ALL_CHATS_EVENT_TYPE } from "../../../model/threads/unread/notifyLevel.ts";
import { THREAD_FOLLOWS_EVENT_TYPE } from "../../../model/threads/unread/threadFollows.ts";
import { useTopicsStore } from "../../../model/topics/topicsStore.ts";
import { watchOutgoingInvites } from "../../invitations/outgoingInvites.ts";
import { recoverLostInvites } from "../../invitations/recoverLostInvites.ts";
import { resendPendingReads } from "../../readState/markRoomRead.ts";
import { releaseKeptRows } from "../kept/keptRows.ts";
import { rebuildChatList } from "./rebuildChatList.ts";

/** Records of the account that bear on every row. */
const ACCOUNT_WIDE_TYPES: ReadonlySet<string> = new Set([
  EventType.Direct,
  EventType.PushRules,
  EventType.IgnoredUserList,
  ALL_CHATS_EVENT_TYPE,
  THREAD_FOLLOWS_EVENT_TYPE,
]);

/** By what their listeners are told: the room, the room after an event, or an event alone. */
const NEWS_OF_A_ROOM = [RoomEvent.Name, RoomEvent.MyMembership, RoomEvent.TimelineReset] as const;
const NEWS_IN_A_ROOM = [
  RoomEvent.Timeline,
  RoomEvent.Redaction,
  RoomEvent.RedactionCancelled,
  RoomEvent.Receipt,
  RoomEvent.Tags,
  RoomEvent.AccountData,
] as const;
const NEWS_OF_AN_EVENT = [MatrixEventEvent.Decrypted, MatrixEventEvent.Replaced, RoomStateEvent.Events] as const;

const onRoom = (room: Room | undefined) => touchRoom(room?.roomId);
const onEventInRoom = (_event: MatrixEvent, room: Room | undefined) => touchRoom(room?.roomId);
const onEvent = (event: MatrixEvent) => touchRoom(event.getRoomId());
const onAccountData = (event: MatrixEvent) => {
  if (ACCOUNT_WIDE_TYPES.has(event.getType())) touchAllRooms();
};

/** Builds the chat list from a client that has its rooms, and keeps it in step until the answer is called. */
export function watchRooms(client: MatrixClient): () => void {
  const stops = [
    followTouches((touched) => rebuildChatList(client, touched)),
    watchSyncs(client),
    watchUnreadCounts(client),
    watchTopics(),
    watchOutgoingInvites(client),
    // What was marked as read without a line shows as read here, and nobody would mark it again.
    onLineBack(() => void resendPendingReads(client)),
  ];
  for (const news of NEWS_OF_A_ROOM) client.on(news, onRoom);
  for (const news of NEWS_IN_A_ROOM) client.on(news, onEventInRoom);
  for (const news of NEWS_OF_AN_EVENT) client.on(news, onEvent);
  client.on(ClientEvent.DeleteRoom, touchRoom).on(ClientEvent.AccountData, onAccountData);
  rebuildChatList(client, "all");

  return () => {
    for (const stop of stops) stop();
    for (const news of NEWS_OF_A_ROOM) client.off(news, onRoom);
    for (const news of NEWS_IN_A_ROOM) client.off(news, onEventInRoom);
    for (const news of NEWS_OF_AN_EVENT) client.off(news, onEvent);
    client.off(ClientEvent.DeleteRoom, touchRoom).off(ClientEvent.AccountData, onAccountData);
  };
}

function watchSyncs(client: MatrixClient): () => void {
  let first = true;
  const onSync = (state: SyncState | null) => {
    if (state !== SyncState.Syncing) return;
    touchDueRooms();
    if (!first) return;
    first = false;
    for (const roomId of releaseKeptRows()) touchRoom(roomId);
    void resendPendingReads(client);
    void recoverLostInvites(client);
  };
  client.on(ClientEvent.Sync, onSync);
  onSync(client.getSyncState());
  return () => client.off(ClientEvent.Sync, onSync);
}

/** What becomes of a topic decides which of its replies count, and can be found out long after them. */
const watchTopics = () =>
  useTopicsStore.subscribe(({ byRoom }, before) => {
    for (const [roomId, topics] of byRoom) if (topics !== before.byRoom.get(roomId)) touchRoom(roomId);
  });

/** The client doesn't pass this news of its rooms on. */
function watchUnreadCounts(client: MatrixClient): () => void {
  const listeners = new Map<Room, () => void>();
  const follow = (room: Room) => {
    if (listeners.has(room)) return;
    const listener = () => onRoom(room);
    listeners.set(room, listener);
    room.on(RoomEvent.UnreadNotifications, listener);
  };
  const onNewRoom = (room: Room) => {
    follow(room);
    onRoom(room);
  };
  for (const room of client.getRooms()) follow(room);
  client.on(ClientEvent.Room, onNewRoom);
  return () => {
    client.off(ClientEvent.Room, onNewRoom);
    for (const [room, listener] of listeners) room.off(RoomEvent.UnreadNotifications, listener);
  };
}
