import { useEffect } from "react";
import { useRoomsStore } from "../rooms/list/roomsStore.ts";
import { badgeText } from "./navigation/badges.ts";

export const APP_TITLE = "Wyndlark";

/** The page title tells the unread messages of all chats. */
export function useDocumentTitle(): void {
  const unread = useRoomsStore((state) =>
    Object.values(state.rooms).reduce((sum, room) => sum + (room.unreadCount ?? 0), 0),
  );
  useEffect(() => {
    document.title = unread > 0 ? `(${badgeText(unread)}) ${APP_TITLE}` : APP_TITLE;
  }, [unread]);
  useEffect(
    () => () => {
      document.title = APP_TITLE;
    },
    [],
  );
}
