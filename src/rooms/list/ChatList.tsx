import { MessageCircle } from "lucide-react";
import { useMemo } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import type { ChatListRoom } from "../../app/stores/rooms/chatListRoom.ts";
import { useChatListRoom, useRoomsStore } from "../../app/stores/roomsStore.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { translate } from "../../text/translate.ts";

function byPinThenActivity(one: ChatListRoom, other: ChatListRoom): number {
  return Number(other.isPinned) - Number(one.isPinned) || other.lastActivity - one.lastActivity;
}

/** The column of the user's chats. */
export function ChatList() {
  const rooms = useRoomsStore((state) => state.rooms);
  const syncUpdating = useSessionStore((state) => state.syncUpdating);
  // The client itself can be ready before its rooms are there.
  const loaded = useSessionStore((state) => state.cryptoReady);
  const roomIds = useMemo(
    () =>
      Object.values(rooms)
        .filter((room) => !room.isArchived)
        .toSorted(byPinThenActivity)
        .map((room) => room.roomId),
    [rooms],
  );
  return (
    <>
      <header className="bar">
        <h2>{translate("chats.list.title")}</h2>
      </header>
      <div className="rows" data-testid="chat-list" aria-busy={!loaded || syncUpdating}>
        {roomIds.map((roomId) => (
          <ChatListRow key={roomId} roomId={roomId} />
        ))}
        {loaded && !syncUpdating && roomIds.length === 0 && (
          <EmptyState
            icon={MessageCircle}
            title={translate("chats.empty.noneTitle")}
            description={translate("chats.list.noneBody")}
          />
        )}
      </div>
    </>
  );
}

function ChatListRow({ roomId }: { roomId: string }) {
  const room = useChatListRoom(roomId);
  if (!room) return null;
  return (
    <div className={room.unreadCount > 0 ? "chat-row unread" : "chat-row"} data-testid={`room-${roomId}`}>
      <Avatar size={40} src={room.avatarUrl} alt="" fallbackText={room.name} colorSeed={roomId} />
      <span className="name cut">{room.name}</span>
      {room.unreadCount > 0 && <span className="count push">{room.unreadCount}</span>}
    </div>
  );
}
