import { MessageCircle } from "lucide-react";
import { startTransition, useEffect, useMemo, useState } from "react";
import { useSessionStore } from "../../app/session/sessionStore.ts";
import type { ChatListRoom } from "./chatListRoom.ts";
import { useChatListRoom, useRoomsStore } from "./roomsStore.ts";
import { Avatar } from "../../app/ui/Avatar.tsx";
import { EmptyState } from "../../app/ui/EmptyState.tsx";
import { translate } from "../../text/translate.ts";
import { LoadingRows } from "./LoadingRows.tsx";

function byPinThenActivity(one: ChatListRoom, other: ChatListRoom): number {
  return Number(other.isPinned) - Number(one.isPinned) || other.lastActivity - one.lastActivity;
}

/** No row is lower. */
const ROW_HEIGHT = 60;

/** A few more rows than the window shows, so that the list can be scrolled. The rest of a long list is drawn when the first sync is through, or as soon as somebody scrolls. */
function useFirstRowsFirst(loading: boolean) {
  const [drawsAll, setDrawsAll] = useState(false);
  useEffect(() => {
    if (loading) return;
    const timer = setTimeout(() => startTransition(() => setDrawsAll(true)));
    return () => clearTimeout(timer);
  }, [loading]);
  const firstRows = Math.ceil(innerHeight / ROW_HEIGHT) + 1;
  return { rowLimit: drawsAll ? Number.POSITIVE_INFINITY : firstRows, drawAll: () => setDrawsAll(true) };
}

/** The column of the user's chats. */
export function ChatList() {
  const rooms = useRoomsStore((state) => state.rooms);
  // The client itself can be ready before its rooms are there.
  const loading = useSessionStore((state) => !state.cryptoReady || state.syncUpdating);
  const { rowLimit, drawAll } = useFirstRowsFirst(loading);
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
      <div className="rows" data-testid="chat-list" aria-busy={loading} onScroll={drawAll}>
        {roomIds.slice(0, rowLimit).map((roomId) => (
          <ChatListRow key={roomId} roomId={roomId} />
        ))}
        {roomIds.length === 0 && loading && <LoadingRows />}
        {roomIds.length === 0 && !loading && (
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
