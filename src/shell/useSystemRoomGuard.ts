import { useEffect } from "react";
import { useLocation, useNavigate } from "react-router";
import { getClient } from "../app/client/clientState.ts";
import { roomIdOfPath } from "../app/links/chatPath.ts";
import { useSessionStore } from "../app/session/sessionStore.ts";
import { isSystemRoom } from "../model/rooms/systemRoom.ts";

/** The server's room for sign-in approvals can't be opened as a chat. */
export function useSystemRoomGuard(): void {
  // When a link opens the page, the rooms come later.
  const roomsLoaded = useSessionStore((state) => state.cryptoReady);
  const { pathname } = useLocation();
  const navigate = useNavigate();
  useEffect(() => {
    const roomId = roomIdOfPath(pathname);
    if (roomsLoaded && roomId && isSystemRoom(getClient()?.getRoom(roomId))) void navigate("/chats", { replace: true });
  }, [roomsLoaded, pathname, navigate]);
}
