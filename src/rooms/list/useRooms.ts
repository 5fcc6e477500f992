import { ClientEvent, EventType, KnownMembership, type MatrixClient, type Room, RoomEvent } from "matrix-js-sdk";
import { useEffect } from "react";
import { getClient } from "../../app/client/clientState.ts";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import type { ChatListRoom } from "./chatListRoom.ts";
import { useRoomsStore } from "./roomsStore.ts";
import { translate } from "../../text/translate.ts";
import { getRoomFlags } from "../roomFlags.ts";
import { isSystemRoom } from "../systemRoom.ts";

const REBUILD_DELAY_MS = 50;

function directRoomIds(client: MatrixClient): Set<string> {
  const lists: unknown[] = Object.values(client.getAccountData(EventType.Direct)?.getContent() ?? {});
  return new Set(lists.filter(Array.isArray).flat().map(String));
}

function chatListRow(client: MatrixClient, room: Room, isDirect: boolean): ChatListRoom {
  const partner = isDirect ? room.getAvatarFallbackMember() : undefined;
  return {
    roomId: room.roomId,
    name: room.name || translate("shared.previews.unnamedChat"),
    isDirect,
    isSelf: false,
    avatarUrl: room.getMxcAvatarUrl() ?? partner?.getMxcAvatarUrl(),
    unreadCount: room.getUnreadNotificationCount(),
    mentionsMe: false,
    encrypted: room.hasEncryptionStateEvent(),
    lastActivity: Math.max(0, room.getLastActiveTimestamp()),
    ...getRoomFlags(client, room),
  };
}

function rebuildChatList(client: MatrixClient): void {
  const direct = directRoomIds(client);
  const joined = client
    .getRooms()
    .filter((room) => room.getMyMembership() === KnownMembership.Join && !isSystemRoom(room));
  const before = useRoomsStore.getState().rooms;
  const rooms: Record<string, ChatListRoom> = {};
  for (const room of joined) {
    rooms[room.roomId] = keepUnchanged(before[room.roomId], chatListRow(client, room, direct.has(room.roomId)));
  }
  const changed =
    Object.keys(before).length !== joined.length || joined.some(({ roomId: id }) => rooms[id] !== before[id]);
  if (changed) useRoomsStore.setState({ rooms });
}

/** A row that says the same as before stays the same object, so that it isn't drawn again. */
function keepUnchanged(before: ChatListRoom | undefined, now: ChatListRoom): ChatListRoom {
  const keys = Object.keys(now) as (keyof ChatListRoom)[];
  return before && keys.every((key) => before[key] === now[key]) ? before : now;
}

/** Keeps the chat list in step with the client's rooms. */
export function useRooms(): void {
  const clientReady = useSessionStore((state) => state.clientReady);
  useEffect(() => {
    const client = getClient();
    if (!clientReady || !client) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const schedule = () => {
      timer ??= setTimeout(() => {
        timer = undefined;
        rebuildChatList(client);
      }, REBUILD_DELAY_MS);
    };
    const clientEvents = [ClientEvent.Sync, ClientEvent.Room, ClientEvent.AccountData] as const;
    const roomEvents = [RoomEvent.Name, RoomEvent.MyMembership, RoomEvent.Timeline, RoomEvent.Receipt] as const;
    for (const event of [...clientEvents, ...roomEvents]) client.on(event, schedule);
    rebuildChatList(client);
    return () => {
      clearTimeout(timer);
      for (const event of [...clientEvents, ...roomEvents]) client.off(event, schedule);
    };
  }, [clientReady]);
}
