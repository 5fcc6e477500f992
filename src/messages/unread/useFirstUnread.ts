import { useEffect, useMemo, useReducer } from "react";
import { getClient } from "../../app/client/clientState.ts";
import type { TimelineEvent } from "../../model/messages/timelineEvent.ts";
import { type FirstUnread, NO_FIRST_UNREAD, searchFirstUnread } from "./firstUnreadSearch.ts";

/** The first row that the user had not read when they opened the chat, or came back to it. */
export function useFirstUnread(roomId: string, rows: readonly TimelineEvent[], returnedAt?: number): FirstUnread {
  const client = getClient();
  const room = client?.getRoom(roomId);
  const search = useMemo(
    () => (client && room ? searchFirstUnread(client, room, returnedAt) : undefined),
    [client, room, returnedAt],
  );
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => search?.run(redraw), [search]);
  useEffect(() => search?.proceed(rows));
  return search?.resultFor(rows) ?? NO_FIRST_UNREAD;
}
