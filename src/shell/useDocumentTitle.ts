import { useEffect } from "react";
import { allRooms, useRoomsStore } from "../model/rooms/roomsStore.ts";
import { sumUnreadCounts } from "../rooms/list/sumUnreadCounts.ts";
import { badgeText } from "./navigation/badges.ts";

const APP_TITLE = "Wyndlark";

/** The page title says what the badge of the chats does. Not as state: every message would draw the whole shell again. */
export function useDocumentTitle(): void {
  useEffect(() => {
    let shown: string | undefined;
    const show = () => {
      const title = titleWithUnread();
      if (title !== shown) document.title = title;
      shown = title;
    };
    show();
    const stop = useRoomsStore.subscribe(show);
    return () => {
      stop();
      document.title = APP_TITLE;
    };
  }, []);
}

function titleWithUnread(): string {
  const unread = sumUnreadCounts(allRooms(useRoomsStore.getState()));
  return unread > 0 ? `(${badgeText(unread)}) ${APP_TITLE}` : APP_TITLE;
}
